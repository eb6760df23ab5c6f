/**
 * Sign-in codes. "send" sends six digits to a phone number. "verify" exchanges them for a one-time sign-in token, and
 * creates the account if the number has none. Without an SMS provider, a deployment with a test code answers "test",
 * and the app signs in with that code. Without either, nobody can sign in.
 *
 * The app chooses a random ticket and sends it with both requests. A code works only with the ticket it was sent for.
 */
import { address, field, handler, PHONE, Refusal } from '../_shared/answers.ts';
import { ask, secretKey, service, signInToken } from '../_shared/clients.ts';
import { env } from '../_shared/env.ts';
import { sendSms, smsIsOn, smsReaches } from '../_shared/sms.ts';

interface Check {
  state: 'right' | 'wrong' | 'locked' | 'banned';
  email: string;
  known: boolean;
}

const REFUSED = { wrong: 401, locked: 423, banned: 410 } as const;

/** Six digits are quickly guessed from a plain hash, so this one includes a key that the database does not have. */
async function digest(phone: string, code: string): Promise<string> {
  const bytes = new TextEncoder();
  const hmac = { name: 'HMAC', hash: 'SHA-256' };
  const key = await crypto.subtle.importKey('raw', bytes.encode(secretKey()), hmac, false, ['sign']);
  const signed = new Uint8Array(await crypto.subtle.sign('HMAC', key, bytes.encode(`${phone}|${code}`)));
  return Array.from(signed, (byte) => byte.toString(16).padStart(2, '0')).join('');
}

function newCode(): string {
  const random = crypto.getRandomValues(new Uint32Array(1))[0]!;
  return String(random % 1_000_000).padStart(6, '0');
}

async function send(phone: string, ticket: string, from: string | null) {
  if (!smsReaches(phone)) throw new Refusal(403, 'country');
  const code = newCode();
  const sent = { phone, ticket, digest: await digest(phone, code) };
  const state = await ask<'send' | 'wait' | 'many' | 'busy' | 'full'>('sms_code_begin', { ...sent, address: from });
  if (state === 'full') console.error('No more codes today: the setting sms_a_day limits them');
  if (state === 'busy' || state === 'full') throw new Refusal(503, 'busy');
  if (state !== 'send') throw new Refusal(429, state);
  const appHash = env('SMS_APP_HASH');
  try {
    await sendSms(phone, `Ruzuvavi: ${code}${appHash ? `\n${appHash}` : ''}`);
  } catch (error) {
    console.error(error);
    // No SMS was sent, so the next attempt need not wait a minute.
    await ask('sms_code_unsent', sent);
    throw new Refusal(503, 'sms_failed');
  }
  return { mode: 'sms' };
}

async function verify(phone: string, ticket: string, code: string) {
  const check = await ask<Check>('sms_code_check', { phone, ticket, digest: await digest(phone, code) });
  if (check.state !== 'right') throw new Refusal(REFUSED[check.state], check.state);
  if (!check.known) {
    const { error } = await service().auth.admin.createUser({ email: check.email, email_confirm: true });
    if (error && error.code !== 'email_exists') throw new Error(`new account: ${error.message}`);
  }
  const token = await signInToken(check.email);
  await ask('sms_code_forget', { phone, ticket });
  return { token_hash: token };
}

export default handler(async (body, req) => {
  const action = field(body, 'action', /^(send|verify)$/);
  const phone = field(body, 'phone', PHONE);
  if (!smsIsOn()) {
    if (env('TEST_CODE')) return { mode: 'test' };
    throw new Refusal(503, 'off');
  }
  const ticket = field(body, 'ticket', /^[A-Za-z0-9]{24}$/);
  return action === 'send'
    ? send(phone, ticket, address(req))
    : verify(phone, ticket, field(body, 'code', /^[0-9]{6}$/));
});
