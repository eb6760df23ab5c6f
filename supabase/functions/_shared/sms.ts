/**
 * Sends text messages through any provider that accepts {to, from, text} as JSON with a bearer key. Settings: SMS_URL,
 * SMS_KEY, SMS_SENDER, and SMS_COUNTRIES, the countries that are served (some cost a hundred times more).
 */
import { parsePhoneNumberFromString } from 'libphonenumber-js/max';
import { env, requiredEnv } from './env.ts';

/** ISO codes, because a dialling code can belong to many countries: "+1" also serves the Caribbean. */
const COUNTRIES = 'CM,NG,TD,CF,CG,GA,GQ,FR,BE,CH,DE,GB,IT,US,CA';
/** Landlines and numbers that cost more get no SMS. The type of a new range may be unknown. */
const MOBILE = [undefined, 'MOBILE', 'FIXED_LINE_OR_MOBILE'];

export const smsIsOn = (): boolean => Boolean(env('SMS_URL') && env('SMS_KEY'));

export function smsReaches(phone: string): boolean {
  const number = parsePhoneNumberFromString(phone);
  const countries = (env('SMS_COUNTRIES') ?? COUNTRIES).split(',').map((country) => country.trim().toUpperCase());
  return !!number?.country && countries.includes(number.country) && MOBILE.includes(number.getType());
}

export async function sendSms(to: string, text: string): Promise<void> {
  const response = await fetch(requiredEnv('SMS_URL'), {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${requiredEnv('SMS_KEY')}` },
    body: JSON.stringify({ to, from: env('SMS_SENDER') ?? 'Ruzuvavi', text }),
    signal: AbortSignal.timeout(12_000),
  });
  await response.body?.cancel();
  if (!response.ok) throw new Error(`the SMS provider answered ${response.status}`);
}
