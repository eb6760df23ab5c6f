/** Mobile-money networks of Cameroon, and parsing of typed phone numbers. */

import { digitsOf, latinDigits } from '@/foundation/text/digits';

/** In the order of the picker. `ink` is a readable text colour on `color`; `ussd` opens the operator's menu. */
export const NETWORKS = {
  mtn: { label: 'MTN MoMo', ussd: '*126#', color: '#FFCC00', ink: '#1A1A1A' },
  orange: { label: 'Orange Money', ussd: '#150#', color: '#FF7900', ink: '#FFFFFF' },
} as const;

export type Network = keyof typeof NETWORKS;
export const NETWORK_KEYS = Object.keys(NETWORKS) as Network[];

/** Undefined for numbers of other operators. */
export function guessNetwork(phone: string): Network | undefined {
  const local = localDigits(phone);
  if (/^6(7\d|5[0-4]|8[0-4])\d{6}$/.test(local)) return 'mtn';
  if (/^6(9\d|5[5-9]|8[5-9])\d{6}$/.test(local)) return 'orange';
  return undefined;
}

/** The number as the operator's menu expects it: digits only, without the country code. */
export const localDigits = (phone: string): string => digitsOf(phone).replace(/^237/, '');

/**
 * Parses a typed number to E.164: 9 digits of Cameroon, with or without 237, or any number with a plus sign. Anything
 * else gives null, because a missing or extra digit could turn the number into a foreign one.
 */
export function parsePhone(typed: string): string | null {
  const text = latinDigits(typed).replace(/[^\d+]/g, '');
  const [, local] = /^(?:\+?237)?(6\d{8})$/.exec(text) ?? [];
  if (local) return `+237${local}`;
  return /^\+(?!237)\d{8,15}$/.test(text) ? text : null;
}
