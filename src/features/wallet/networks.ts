/** The mobile-money networks of Cameroon, and the numbers on them as people type them. */

/** In the order in which they are offered. `ink` is legible on `color`; `ussd` opens the operator's own menu. */
export const NETWORKS = {
  mtn: { label: 'MTN MoMo', ussd: '*126#', color: '#FFCC00', ink: '#1A1A1A' },
  orange: { label: 'Orange Money', ussd: '#150#', color: '#FF7900', ink: '#FFFFFF' },
} as const;

export type Network = keyof typeof NETWORKS;
export const NETWORK_KEYS = Object.keys(NETWORKS) as Network[];

/** Undefined for numbers of neither. */
export function guessNetwork(phone: string): Network | undefined {
  const local = localDigits(phone);
  if (/^6(7\d|5[0-4]|8[0-4])\d{6}$/.test(local)) return 'mtn';
  if (/^6(9\d|5[5-9]|8[5-9])\d{6}$/.test(local)) return 'orange';
  return undefined;
}

/** As one types it in the operator's menu. */
export const localDigits = (phone: string): string => phone.replace(/\D/g, '').replace(/^237/, '');

/**
 * The E.164 form of a typed number: 9 digits of Cameroon, with or without 237, or any number with a plus sign. Null for all
 * else, since one digit too few or too many would name somebody abroad.
 */
export function readNumber(typed: string): string | null {
  const text = typed.replace(/[^\d+]/g, '');
  const [, local] = /^(?:\+?237)?(6\d{8})$/.exec(text) ?? [];
  if (local) return `+237${local}`;
  return /^\+(?!237)\d{8,15}$/.test(text) ? text : null;
}
