/** Exchanges the proof of a transfer code, which the old phone shows, for a sign-in token for the new phone. */
import { field, handler, PHONE, Refusal } from '../_shared/answers.ts';
import { ask, signInToken } from '../_shared/clients.ts';

export default handler(async (body) => {
  const phone = field(body, 'phone', PHONE);
  const proof = field(body, 'proof', /^[0-9a-f]{64}$/);
  const { state, email } = await ask<{ state: string; email?: string }>('transfer_check', { phone, proof });
  if (state === 'banned') throw new Refusal(410, 'banned');
  if (state !== 'right') throw new Refusal(401, 'wrong');
  return { token_hash: await signInToken(email!) };
});
