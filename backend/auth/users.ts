/*
 * Finds, creates and changes accounts in `auth.users`. `createUser` and `changeUser` check the
 * email and password first, hash the password and then write everything in one statement, whose
 * unique violations `unlessTaken` turns into an answer for the client. Both return the full row,
 * including the password hash, so a row has to pass through `publicUser` before it goes into a
 * response. A field left undefined gets a default in `createUser` but keeps its old value in
 * `changeUser`.
 */
import type { Database, DatabaseError, Row } from '../db/types.ts';
import { AuthError } from './errors.ts';
import { checkPassword, hashPassword } from './passwords.ts';

export interface UserRow extends Row {
  id: string;
  aud: string;
  role: string;
  email: string | null;
  phone: string | null;
  /**
   * Null for an account without a password, such as one created by a magic link. `checkPassword`
   * then returns false for whatever is entered.
   */
  encrypted_password: string | null;
  /**
   * Null until the address is confirmed. Signing in with a password is refused until then.
   */
  email_confirmed_at: string | null;
  last_sign_in_at: string | null;
  banned_until: string | null;
  raw_app_meta_data: Row;
  raw_user_meta_data: Row;
  created_at: string;
  updated_at: string;
}

/** The public fields of an account, for its owner and for servers. */
export const publicUser = (user: UserRow) => ({
  id: user.id,
  aud: user.aud,
  role: user.role,
  email: user.email ?? '',
  phone: user.phone ?? '',
  email_confirmed_at: user.email_confirmed_at ?? undefined,
  confirmed_at: user.email_confirmed_at ?? undefined,
  last_sign_in_at: user.last_sign_in_at ?? undefined,
  banned_until: user.banned_until ?? undefined,
  app_metadata: user.raw_app_meta_data,
  user_metadata: user.raw_user_meta_data,
  created_at: user.created_at,
  updated_at: user.updated_at,
  is_anonymous: false,
});

/**
 * A ban ends by itself, because a date in the past counts as no ban. Nothing has to reset the
 * column.
 */
export const isBanned = (user: UserRow) => user.banned_until !== null && Date.parse(user.banned_until) > Date.now();

export async function findUser(db: Database, by: 'id' | 'email', value: string): Promise<UserRow | undefined> {
  // Only these two fixed conditions get into the SQL; the value is passed as a parameter. Emails
  // match regardless of case.
  const where = by === 'id' ? 'id = $1' : 'lower(email) = lower($1)';
  const [user] = await db.system<UserRow>(`select * from auth.users where ${where}`, [value]);
  return user;
}

/** The fields that can be set on an account. Only servers may set those after `user_metadata`. */
export interface UserFields {
  email?: string;
  password?: string;
  user_metadata?: Row;
  /**
   * In `changeUser`, an empty text removes the number, while undefined keeps it.
   */
  phone?: string;
  app_metadata?: Row;
  /**
   * Only true has an effect on an existing account; false does not undo a confirmation.
   */
  confirmed?: boolean;
  ban_duration?: string;
}

const emailTaken = () =>
  new AuthError(422, 'email_exists', 'A user with this email address has already been registered');

async function unlessTaken<T>(work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (error) {
    // `23505` is the Postgres code for a unique violation. It can still occur after a lookup found
    // nothing, when two requests use the same email at once.
    throw (error as DatabaseError).code === '23505' ? emailTaken() : error;
  }
}

function checkEmail(email: string) {
  // The domain needs no dot, so `ann@localhost` passes. `ann@x..org`, spaces and a second `@` are
  // refused, and so is an empty text.
  if (email.length > 255 || !/^[^\s@]+@[^\s@.]+(\.[^\s@.]+)*$/.test(email)) {
    throw new AuthError(400, 'validation_failed', 'Unable to validate email address: invalid format');
  }
}

function checkNewPassword(password: string) {
  if (password.length < 6) {
    const message = 'Password should be at least 6 characters.';
    // The last argument adds `weak_password` with the reasons to the error body, next to the code
    // and message.
    throw new AuthError(422, 'weak_password', message, { weak_password: { message, reasons: ['length'] } });
  }
  // The hosted service accepts no more than this, so a longer password would only work here.
  if (Buffer.byteLength(password) > 72) {
    throw new AuthError(400, 'validation_failed', 'Password cannot be longer than 72 characters');
  }
}

/** The end of a ban as SQL. Accepts `24h`, `1h30m`, or `none` to lift the ban. */
function banEnd(duration: string): string {
  if (duration === 'none') return 'null';
  // The units must come in this order, and the lookahead requires a leading digit. `1h30m` gives
  // hours 1, minutes 30 and no seconds, so the ban ends at `now()` plus 90 minutes. `30m1h` does
  // not match.
  const [, hours, minutes, seconds] = /^(?=\d)(?:(\d{1,7})h)?(?:(\d{1,7})m)?(?:(\d{1,7})s)?$/.exec(duration) ?? [];
  if (!(hours || minutes || seconds)) throw new AuthError(400, 'validation_failed', 'Invalid format for ban duration');
  // Only digits got through the pattern and they are converted to numbers, so they can be put
  // straight into the SQL.
  return `now() + make_interval(hours => ${Number(hours ?? 0)}, mins => ${Number(minutes ?? 0)}, secs => ${Number(seconds ?? 0)})`;
}

export async function createUser(db: Database, fields: UserFields): Promise<UserRow> {
  const { email = '', password, phone } = fields;
  // A missing email has become an empty text and is refused here, so no account is created without
  // one.
  checkEmail(email);
  if (password !== undefined) checkNewPassword(password);
  // Finds the usual duplicate before the slow password hash. `unlessTaken` handles one that is
  // added in between.
  if (await findUser(db, 'email', email)) throw emailTaken();
  // Given app metadata is laid over the default provider entries, so a key in both takes the given
  // value. Without `confirmed`, the `case` yields null and the account starts unconfirmed.
  const [user] = await unlessTaken(
    db.system<UserRow>(
      `insert into auth.users (email, encrypted_password, phone, raw_user_meta_data, raw_app_meta_data, email_confirmed_at, banned_until)
       values (lower($1), $2, $3, $4, '{"provider":"email","providers":["email"]}'::jsonb || $5, case when $6 then now() end,
         ${banEnd(fields.ban_duration ?? 'none')})
       returning *`,
      [
        email,
        password === undefined ? null : await hashPassword(password),
        phone || null,
        JSON.stringify(fields.user_metadata ?? {}),
        JSON.stringify(fields.app_metadata ?? {}),
        fields.confirmed ?? false,
      ],
    ),
  );
  if (!user) throw new Error('The new account was not returned');
  return user;
}

/** Removes keys whose value was set to null. Nested nulls are data and stay. */
const merged = (sum: string) =>
  `(select coalesce(jsonb_object_agg(key, value), '{}') from jsonb_each(${sum}) where value <> 'null')`;

/**
 * Changes an account. A new password ends all sessions except `session`, and all sign-in links, so that an intruder
 * loses access. New metadata is merged into the old; null removes a key.
 */
export async function changeUser(db: Database, user: UserRow, fields: UserFields, session?: string) {
  const { email, password, phone } = fields;
  if (email !== undefined) checkEmail(email);
  if (password !== undefined) {
    checkNewPassword(password);
    // Only people changing their own password have a session here. Servers pass none and may set
    // the same password again.
    if (session && (await checkPassword(password, user.encrypted_password))) {
      throw new AuthError(422, 'same_password', 'New password should be different from the old password.');
    }
  }
  // One statement, so the password never changes without the sessions and links ending too. If no
  // password is given, `$3` is null and both deletes match nothing. Without a session, `is
  // distinct from` null is true for every row and all sessions end; `<>` would match none.
  // Metadata `{"a":1,"b":2}` changed with `{"b":null}` becomes `{"a":1}`.
  const [changed] = await unlessTaken(
    db.system<UserRow>(
      `with ended as (delete from auth.sessions where user_id = $1 and $3::text is not null and id is distinct from $8),
         links as (delete from auth.one_time_tokens where user_id = $1 and $3::text is not null)
       update auth.users set
         email = coalesce(lower($2), email),
         encrypted_password = coalesce($3, encrypted_password),
         phone = case when $4::text is null then phone else nullif($4, '') end,
         raw_user_meta_data = ${merged('raw_user_meta_data || $5')},
         raw_app_meta_data = ${merged('raw_app_meta_data || $6')},
         email_confirmed_at = case when $7 then coalesce(email_confirmed_at, now()) else email_confirmed_at end,
         banned_until = ${fields.ban_duration === undefined ? 'banned_until' : banEnd(fields.ban_duration)},
         updated_at = now()
       where id = $1 returning *`,
      [
        user.id,
        email ?? null,
        password === undefined ? null : await hashPassword(password),
        phone ?? null,
        JSON.stringify(fields.user_metadata ?? {}),
        JSON.stringify(fields.app_metadata ?? {}),
        fields.confirmed ?? false,
        session ?? null,
      ],
    ),
  );
  // The row was loaded earlier, so the account may have been deleted since. Then the update
  // matches nothing.
  if (!changed) throw new AuthError(404, 'user_not_found', 'User not found');
  return changed;
}
