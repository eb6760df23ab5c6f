/** Companies whose bills can be paid. */
export interface Biller {
  name: string;
  emoji: string;
  /** By what it knows its customers: a contract, or the decoder of a television. */
  knownBy: 'contract' | 'decoder';
  /** Examples: the real ones come with the payment company. */
  plans?: readonly { name: string; price: number }[];
}

export const BILLERS = {
  eneo: { name: 'ENEO', emoji: '💡', knownBy: 'contract' },
  camwater: { name: 'CAMWATER', emoji: '💧', knownBy: 'contract' },
  tv: {
    name: 'Canal+ / StarTimes',
    emoji: '📺',
    knownBy: 'decoder',
    plans: [
      { name: 'Canal+ Access', price: 5000 },
      { name: 'Canal+ Évasion', price: 10_000 },
      { name: 'Canal+ Tout Canal', price: 25_000 },
      { name: 'StarTimes Basic', price: 3000 },
      { name: 'StarTimes Classic', price: 6000 },
    ],
  },
} satisfies Record<string, Biller>;

export type BillerKey = keyof typeof BILLERS;

export const isBiller = (key: string | undefined): key is BillerKey => !!key && Object.hasOwn(BILLERS, key);

/** The amount due at a test company. */
export const pretendedBill = (reference: string): number =>
  2500 + (Number(reference.replace(/\D/g, '').slice(-4)) % 40) * 500;
