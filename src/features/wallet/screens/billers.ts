/** Companies whose bills can be paid. */
export interface Biller {
  name: string;
  emoji: string;
  /** What identifies a customer: a contract number, or the number of the TV decoder. */
  knownBy: 'contract' | 'decoder';
  /** Example prices. The payment provider will supply the real ones. */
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

/** The amount due in test mode, derived from the contract number. */
export const testBill = (reference: string): number =>
  2500 + (Number(reference.replace(/\D/g, '').slice(-4)) % 40) * 500;
