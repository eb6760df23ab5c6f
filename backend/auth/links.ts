// Sign-in links: a secret that opens a session once.
import { randomBytes } from 'node:crypto';
import type { Context } from '../http.ts';
import { AuthError } from './errors.ts';
import { fingerprint } from './sessions.ts';
import { createUser, findUser, type UserFields, type UserRow } from './users.ts';

/**
 * Which links each kind of verification takes. A link for a new account confirms it, one for an old account recovers it;
 * `email` takes both, and so is the kind to use when one does not know.
 */
const KINDS = new Map([
  ['email', ['confirmation', 'recovery']],
  ['signup', ['confirmation']],
  ['magiclink', ['recovery']],
  ['recovery', ['recovery']],
]);

/** Makes a link secret for an account; a magic link makes the account too when there is none. */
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

/** Uses a link up and gives its account, which is confirmed by that. */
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
