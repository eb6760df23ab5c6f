import { createHash, createHmac, randomBytes } from 'node:crypto';
import type { Row } from '../db/types.ts';
import type { Context } from '../http.ts';
import { AuthError } from './errors.ts';
import { isBanned, publicUser, type UserRow } from './users.ts';

const TOKEN_SECONDS = 3600;
/** How long a used refresh token is still accepted, for example when two windows refresh at the same time. */
const REUSE_GRACE = '10 seconds';

/** The hash of a secret. Only hashes are stored, so a stolen database opens no session. */
export const fingerprint = (secret: string) => createHash('sha256').update(secret).digest('base64url');

/** Each refresh token is derived from the one before, so a lost response can be repeated without storing the token. */
const nextRefreshToken = ({ keys }: Context, token: string) =>
  createHmac('sha256', keys.secret).update(`refresh ${token}`).digest('base64url');

function sessionAnswer({ keys, settings }: Context, user: UserRow, session: string, refreshToken: string) {
  const { id, aud, role, email, phone, app_metadata, user_metadata } = publicUser(user);
  const access_token = keys.signToken(
    {
      iss: `${settings.url}/auth/v1`,
      sub: id,
      aud,
      role,
      email,
      phone,
      app_metadata,
      user_metadata,
      session_id: session,
      aal: 'aal1',
      is_anonymous: false,
    },
    TOKEN_SECONDS,
  );
  return {
    access_token,
    token_type: 'bearer',
    expires_in: TOKEN_SECONDS,
    expires_at: Math.floor(Date.now() / 1000) + TOKEN_SECONDS,
    refresh_token: refreshToken,
    user: publicUser(user),
  };
}

export async function openSession(context: Context, user: UserRow, userAgent: string | null) {
  if (isBanned(user)) throw new AuthError(400, 'user_banned', 'User is banned');
  const refreshToken = randomBytes(32).toString('base64url');
  const [row] = await context.db.system<UserRow & { session_id: string }>(
    `with session as (insert into auth.sessions (user_id, user_agent) values ($1, $2) returning id),
       token as (insert into auth.refresh_tokens (token, user_id, session_id) select $3, $1, id from session)
     update auth.users u set last_sign_in_at = now(), updated_at = now() from session
     where u.id = $1 returning u.*, session.id as session_id`,
    [user.id, userAgent, fingerprint(refreshToken)],
  );
  if (!row) throw new AuthError(404, 'user_not_found', 'User not found');
  return sessionAnswer(context, row, row.session_id, refreshToken);
}

/** Exchanges a refresh token for a new pair of tokens. Each refresh token works once. */
export async function renewSession(context: Context, token: string) {
  const { db } = context;
  const next = nextRefreshToken(context, token);
  const [used] = await db.system<{ session_id: string }>(
    `with used as (
       update auth.refresh_tokens set revoked = true, updated_at = now()
       where token = $1 and not revoked returning user_id, session_id),
     next as (
       insert into auth.refresh_tokens (token, parent, user_id, session_id) select $2, $1, user_id, session_id from used)
     update auth.sessions s set updated_at = now() from used where s.id = used.session_id returning s.id as session_id`,
    [fingerprint(token), fingerprint(next)],
  );
  const current = used ? { session: used.session_id, token: next } : await handleReusedToken(context, token);
  const [user] = await db.system<UserRow>(
    'select u.* from auth.users u join auth.sessions s on s.user_id = u.id where s.id = $1',
    [current.session],
  );
  if (!user) throw new AuthError(400, 'session_not_found', 'Invalid Refresh Token: Session Not Found');
  if (isBanned(user)) throw new AuthError(400, 'user_banned', 'Invalid Refresh Token: User Banned');
  return sessionAnswer(context, user, current.session, current.token);
}

/**
 * Handles a refresh token that was used before. If its successor is still unused, the response was lost, so the
 * successor is returned again. Otherwise somebody has a copy, and all tokens of the session are revoked.
 */
async function handleReusedToken(context: Context, token: string) {
  const { db } = context;
  const find = (secret: string) =>
    db.system<Row & { session_id: string; revoked: boolean; fresh: boolean }>(
      `select session_id, revoked, updated_at > now() - interval '${REUSE_GRACE}' as fresh from auth.refresh_tokens where token = $1`,
      [fingerprint(secret)],
    );
  const [old] = await find(token);
  if (!old) throw new AuthError(400, 'refresh_token_not_found', 'Invalid Refresh Token: Refresh Token Not Found');
  let next = nextRefreshToken(context, token);
  let [row] = await find(next);
  while (row?.revoked && old.fresh) {
    next = nextRefreshToken(context, next);
    [row] = await find(next);
  }
  if (row && !row.revoked) return { session: old.session_id, token: next };
  await db.system('update auth.refresh_tokens set revoked = true where session_id = $1', [old.session_id]);
  throw new AuthError(400, 'refresh_token_already_used', 'Invalid Refresh Token: Already Used');
}

/** Ends this session, the account's other ones, or all of them. */
export async function endSessions(
  { db }: Context,
  user: string,
  session: string,
  scope: 'local' | 'others' | 'global',
) {
  const which = { local: 'and id = $2', others: 'and id <> $2', global: 'and $2::uuid is not null' }[scope];
  await db.system(`delete from auth.sessions where user_id = $1 ${which}`, [user, session]);
}
