// Accounts and sessions: the server side of the client library's `auth`.
import { addressOf, type Context, json, type Service } from '../http.ts';
import { adminRoutes } from './admin.ts';
import { AuthError } from './errors.ts';
import { FailedAttempts } from './failedAttempts.ts';
import { checkPassword } from './passwords.ts';
import { Body, personOf, route } from './requests.ts';
import { endSessions, openSession, renewSession } from './sessions.ts';
import { useLink } from './signInLinks.ts';
import { changeUser, createUser, findUser, publicUser, type UserRow } from './users.ts';

/**
 * Shared by passwords, refresh tokens and links, so failures of all three add up for an IP
 * address. The counts live in memory: a restart clears them.
 */
const failedAttempts = new FailedAttempts();

/** The caller's account. Throws if their session was ended on another device. */
async function accountOf(request: Request, context: Context) {
  const { id, session } = personOf(request, context);
  // The signature of an access token stays valid for up to an hour after its session was deleted,
  // so the session row is looked up too. It must also belong to the account, not just exist.
  const [user] = await context.db.system<UserRow & { open: boolean }>(
    'select u.*, exists (select from auth.sessions where id = $2 and user_id = u.id) as open from auth.users u where id = $1',
    [id, session],
  );
  if (!user) throw new AuthError(403, 'user_not_found', 'User from sub claim in JWT does not exist');
  if (!user.open) {
    throw new AuthError(403, 'session_not_found', 'Session from session_id claim in JWT does not exist');
  }
  return { user, session };
}

const signUp = route('POST', '/signup', async (request, context) => {
  const body = await Body.of(request);
  const [email, password] = [body.text('email'), body.text('password')];
  // Checked before the fields, so a closed server gives this reason whatever else is missing.
  if (context.settings.signUpClosed)
    throw new AuthError(422, 'signup_disabled', 'Signups not allowed for this instance');
  if (!email) throw new AuthError(422, 'anonymous_provider_disabled', 'Anonymous sign-ins are disabled');
  if (!password) throw new AuthError(400, 'validation_failed', 'Signup requires a valid password');
  // The account counts as confirmed from the start, so it can sign in with its password later
  // without opening a link.
  const fields = { email, password, user_metadata: body.object('data'), confirmed: true };
  // `createUser` reports a taken email with the code that the admin routes use. Sign-up has its
  // own code for this; other errors pass through unchanged.
  const user = await createUser(context.db, fields).catch((error) => {
    throw error.code === 'email_exists' ? new AuthError(422, 'user_already_exists', 'User already registered') : error;
  });
  return json(200, await openSession(context, user, request.headers.get('user-agent')));
});

async function byPassword(request: Request, context: Context) {
  const body = await Body.of(request);
  const [email, password] = [body.text('email')?.toLowerCase(), body.text('password')];
  if (!email || !password) throw new AuthError(400, 'validation_failed', 'missing email or password');
  const uncount = failedAttempts.begin(addressOf(request), email);
  const user = await findUser(context.db, 'email', email);
  // `checkPassword` has to come first in this condition. If `!user` were tested before it, unknown
  // accounts would skip the slow hash and answer faster.
  if (!(await checkPassword(password, user?.encrypted_password ?? null)) || !user) {
    throw new AuthError(400, 'invalid_credentials', 'Invalid login credentials');
  }
  // The password was right, so the attempt is no failure, even if the account turns out to be
  // unconfirmed or banned below.
  uncount();
  if (!user.email_confirmed_at) throw new AuthError(400, 'email_not_confirmed', 'Email not confirmed');
  return openSession(context, user, request.headers.get('user-agent'));
}

async function byRefreshToken(request: Request, context: Context) {
  const token = (await Body.of(request)).text('refresh_token');
  if (!token) throw new AuthError(400, 'validation_failed', 'refresh_token required');
  // No account is known until the token is looked up, so only the limit per IP address applies. If
  // `renewSession` throws, `uncount` is not reached and the attempt stays counted.
  const uncount = failedAttempts.begin(addressOf(request));
  const session = await renewSession(context, token);
  uncount();
  return session;
}

const tokens = route('POST', '/token', async (request, context) => {
  // The kind is read from the URL, which leaves the body to the chosen function. A request body
  // can be read only once.
  const kind = new URL(request.url).searchParams.get('grant_type');
  if (kind === 'password') return json(200, await byPassword(request, context));
  if (kind === 'refresh_token') return json(200, await byRefreshToken(request, context));
  throw new AuthError(400, 'validation_failed', 'unsupported_grant_type');
});

const verify = route('POST', '/verify', async (request, context) => {
  const body = await Body.of(request);
  const secret = body.text('token_hash');
  if (!secret) throw new AuthError(400, 'validation_failed', 'Only the verification by token_hash is offered');
  const uncount = failedAttempts.begin(addressOf(request));
  // A missing type becomes an empty text, which is no known kind. Then no link matches and none is
  // used up.
  const user = await useLink(context, body.text('type') ?? '', secret);
  // Covers an unknown secret, a type that does not fit and a link older than an hour. The expired
  // link is deleted by the attempt as well.
  if (!user) throw new AuthError(403, 'otp_expired', 'Email link is invalid or has expired');
  uncount();
  return json(200, await openSession(context, user, request.headers.get('user-agent')));
});

const readUser = route('GET', '/user', async (request, context) =>
  json(200, publicUser((await accountOf(request, context)).user)),
);

const writeUser = route('PUT', '/user', async (request, context) => {
  const { user, session } = await accountOf(request, context);
  const body = await Body.of(request);
  // Picks just the fields that people may change themselves. `app_metadata` or `ban_duration` in
  // the body has no effect here.
  const fields = {
    email: body.text('email'),
    password: body.text('password'),
    user_metadata: body.object('data'),
  };
  // Passing the session keeps this device signed in after a password change while the others are
  // signed out. It also makes `changeUser` refuse the current password as the new one.
  return json(200, publicUser(await changeUser(context.db, user, fields, session)));
});

const signOut = route('POST', '/logout', async (request, context) => {
  const { user, session } = await accountOf(request, context);
  const scope = new URL(request.url).searchParams.get('scope') ?? 'global';
  // `endSessions` uses the scope to choose a piece of SQL, so only these three values may get
  // there.
  if (scope !== 'global' && scope !== 'local' && scope !== 'others') {
    throw new AuthError(400, 'validation_failed', `Unsupported logout scope "${scope}"`);
  }
  await endSessions(context, user.id, session, scope);
  return new Response(null, { status: 204 });
});

export const auth: Service = { routes: [signUp, tokens, verify, readUser, writeUser, signOut, ...adminRoutes] };
