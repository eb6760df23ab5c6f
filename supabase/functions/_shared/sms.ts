/**
 * Sends text messages through any provider that accepts {to, from, text} as JSON with a bearer key. Settings: SMS_URL,
 * SMS_KEY, SMS_SENDER, and SMS_COUNTRIES, the country codes that are served (some countries cost a hundred times more).
 */
import { env, requiredEnv } from './env.ts';

const COUNTRIES = '237,33,32,49,44,1,41,39,234,241,235,240,242,236';

export const smsIsOn = (): boolean => Boolean(env('SMS_URL') && env('SMS_KEY'));

export const smsReaches = (phone: string): boolean =>
  (env('SMS_COUNTRIES') ?? COUNTRIES).split(',').some((dial) => phone.startsWith(`+${dial.trim()}`));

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
