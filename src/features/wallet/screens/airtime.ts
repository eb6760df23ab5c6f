/** Airtime and data bundles of four operators. */
import { latinDigits } from '@/foundation/text/digits';
import { localDigits, parsePhone } from '../networks';

export const OPERATORS = {
  mtn: { label: 'MTN', color: '#FFCC00' },
  orange: { label: 'Orange', color: '#FF7900' },
  camtel: { label: 'Camtel', color: '#0072BC' },
  nexttel: { label: 'Nexttel', color: '#E30613' },
} as const;

export type Operator = keyof typeof OPERATORS;

export const AIRTIME_AMOUNTS = [100, 200, 500, 1000, 2000, 5000, 10_000];

/** Example prices. The payment provider will supply the real ones. */
export const BUNDLES = [
  { size: 500, unit: 'MB' as const, days: 1, price: 250 },
  { size: 1.5, unit: 'GB' as const, days: 3, price: 500 },
  { size: 5, unit: 'GB' as const, days: 7, price: 1500 },
  { size: 12, unit: 'GB' as const, days: 30, price: 5000 },
  { size: 30, unit: 'GB' as const, days: 30, price: 10_000 },
].map((offer) => ({ ...offer, name: `${offer.size} ${offer.unit}` }));

/** Undefined for numbers whose prefix belongs to none of these operators. */
export function guessOperator(typed: string): Operator | undefined {
  const local = localDigits(typed);
  if (local.length !== 9) return undefined;
  if (/^6(7|5[0-4]|8[0-4])/.test(local)) return 'mtn';
  if (/^6(9|5[5-9]|8[5-9])/.test(local)) return 'orange';
  if (/^66/.test(local)) return 'nexttel';
  return /^(62|2)/.test(local) ? 'camtel' : undefined;
}

/**
 * Parses a typed number to E.164; null if invalid. Accepts landlines,
 * which have no mobile money but can receive airtime.
 */
export function parsePhoneOrLandline(typed: string): string | null {
  const [, fixed] = /^(?:\+?237)?(2\d{8})$/.exec(latinDigits(typed).replace(/[^\d+]/g, '')) ?? [];
  return fixed ? `+237${fixed}` : parsePhone(typed);
}
