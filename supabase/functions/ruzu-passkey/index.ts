/** Sign-in with a passkey: "challenge" returns a nonce, "verify" exchanges its signature for a sign-in token. */
import { address, field, handler, PHONE, Refusal, UUID } from '../_shared/answers.ts';
import { ask, signInToken } from '../_shared/clients.ts';

const NONCE = /^[0-9a-f]{64}$/;
const P256 = { name: 'ECDSA', namedCurve: 'P-256' };
/**
 * Signed before the nonce, so that the signature is useless for anything else. The app's `LABELS` must contain the same
 * text.
 */
const PURPOSE = 'ruzuvavi-passkey|';

const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (char) => char.charCodeAt(0));

async function isSignedBy(pub: string, nonce: string, signature: string): Promise<boolean> {
  const key = await crypto.subtle.importKey('raw', bytesOf(pub), P256, false, ['verify']);
  const message = new TextEncoder().encode(PURPOSE + nonce);
  return crypto.subtle.verify({ name: 'ECDSA', hash: 'SHA-256' }, key, bytesOf(signature), message);
}

async function challenge(phone: string, from: string | null) {
  const random = crypto.getRandomValues(new Uint8Array(32));
  const nonce = Array.from(random, (byte) => byte.toString(16).padStart(2, '0')).join('');
  if (!(await ask<boolean>('passkey_begin', { phone, nonce, address: from }))) throw new Refusal(429, 'many');
  return { nonce };
}

async function verify(phone: string, pubId: string, nonce: string, signature: string) {
  const [passkey] = await ask<{ pub: string; email: string; banned: boolean }[]>('passkey_claim', {
    phone,
    pub_id: pubId,
    nonce,
  });
  if (!passkey || !(await isSignedBy(passkey.pub, nonce, signature))) throw new Refusal(401, 'wrong');
  if (passkey.banned) throw new Refusal(410, 'banned');
  const token = await signInToken(passkey.email);
  await ask('passkey_used', { pub_id: pubId });
  return { token_hash: token };
}

export default handler(async (body, req) => {
  const action = field(body, 'action', /^(challenge|verify)$/);
  const phone = field(body, 'phone', PHONE);
  if (action === 'challenge') return challenge(phone, address(req));
  // The two numbers r and s of the signature, 64 bytes in total.
  const signature = field(body, 'signature', /^[A-Za-z0-9+/]{86}==$/);
  return verify(phone, field(body, 'pubId', UUID), field(body, 'nonce', NONCE), signature);
});
