/**
 * Returns a one-time sign-in token for the caller's own account. The phone encrypts it for the computer that waits with
 * this code.
 */
import { field, handler, Refusal } from '../_shared/answers.ts';
import { caller, signInToken } from '../_shared/clients.ts';

export default handler(async (body, req) => {
  const code = field(body, 'code', /^[A-Za-z0-9]{24,64}$/);
  const { user, client } = await caller(req);
  const { data, error } = await client.rpc('link_info', { code });
  if (error) throw new Error(`link_info: ${error.message}`);
  if (!data?.[0]?.fresh) throw new Refusal(404, 'expired');
  return { token_hash: await signInToken(user.email!) };
});
