// Sign-in links. Each contains a secret that opens a session once.
import { randomBytes } from 'node:crypto';
import type { Context } from '../http.ts';
import { AuthError } from './errors.ts';
import { fingerprint } from './sessions.ts';
import { createUser, findUser, type UserFields, type UserRow } from './users.ts';

/**
 * The links that each type of verification accepts. A link for a new account confirms it, one for an existing account
 * recovers it. `email` accepts both, for clients that don't know which one they have.
 */
const KINDS = new Map([
  ['email', ['confirmation', 'recovery']],
  ['signup', ['confirmation']],
  ['magiclink', ['recovery']],
  ['recovery', ['recovery']],
]);

/** Creates the secret of a sign-in link. A magic link also creates the account if there is none. */
export async function makeLink(context: Context, type: string, fields: UserFields) {
  if (type !== 'magiclink' && type !== 'recovery') {
    throw new AuthError(400, 'validation_failed', 'Only magiclink and recovery links are made here');
  }
  const { db } = context;
  const known = await findUser(db, 'email', fields.email ?? '');
  if (!known && type === 'recovery') throw new AuthError(404, 'user_not_found', 'User with this email not found');
  const user = known ?? (await createUser(db, { ...fields, confirmed: false }));
  const secret = randomBytes(32).toString('base64url');
  await db.system(
    `with before as (delete from auth.one_time_tokens where user_id = $1 and token_type = $2)
     insert into auth.one_time_tokens (user_id, token_type, token_hash) values ($1, $2, $3)`,
    [user.id, known ? 'recovery' : 'confirmation', fingerprint(secret)],
  );
  return { user, secret, type: known ? type : 'signup' };
}

/** Uses up a link and returns its account, which is confirmed by this. */
export async function useLink({ db }: Context, type: string, secret: string): Promise<UserRow | undefined> {
  const [user] = await db.system<UserRow>(
    `with used as (
       delete from auth.one_time_tokens where token_hash = $1 and token_type = any (string_to_array($2, ','))
       returning user_id, created_at)
     update auth.users u set email_confirmed_at = coalesce(email_confirmed_at, now()) from used
     where u.id = used.user_id and used.created_at > now() - interval '1 hour' returning u.*`,
    [fingerprint(secret), (KINDS.get(type) ?? []).join()],
  );
  return user;
}
