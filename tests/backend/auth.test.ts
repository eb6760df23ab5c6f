/*
 * Exercises sign-up, sign-in, sessions, links and account management through the client library,
 * and through raw requests where the library would get in the way. Nearly all tests share one
 * backend, so `person` creates a fresh account for each use, and tests must not rely on the number
 * of accounts. Where time has to pass, a test moves timestamps back in the auth tables. Two tests
 * start another backend, because they need empty data or another setting.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { SupabaseClient } from '@supabase/supabase-js';
import { type TestBackend, testBackend } from './harness.ts';

// Leaves out the project's migrations and functions, which have their own tests.
const bare = { migrations: 'none', functions: 'none' };
let backend: TestBackend;
let admin: SupabaseClient;
const PASSWORD = 'a password of this device';

const client = (key?: string) => backend.client(key);

let count = 0;
async function person() {
  const email = `Person${++count}@example.test`;
  const own = client();
  const { data, error } = await own.auth.signUp({ email, password: PASSWORD, options: { data: { name: 'Ama' } } });
  assert.equal(error, null);
  return { own, email, id: data.user!.id, session: data.session! };
}

/**
 * Returns the error instead of asserting on it, because many tests expect the sign-in to be
 * refused. Each call uses a new client and so acts as another device.
 */
async function signIn(email: string, password = PASSWORD) {
  const own = client();
  const { data, error } = await own.auth.signInWithPassword({ email, password });
  return { own, error, session: data.session };
}

before(async () => {
  backend = await testBackend(bare);
  admin = client(backend.keys.secret);
});
after(() => backend.close());

test('a user signs up and signs in to the same account on another device', async () => {
  const { email, id } = await person();
  // The address was registered in mixed case and is sent in capitals here, so this only succeeds
  // if case is ignored.
  const { own, session } = await signIn(email.toUpperCase());
  const { data } = await own.auth.getUser();
  assert.equal(data.user?.id, id);
  assert.equal(data.user?.email, email.toLowerCase());
  assert.deepEqual(data.user?.user_metadata, { name: 'Ama' });
  assert.equal(session?.expires_in, 3600);
  // Reads the stored row directly, because the password must not appear in it as plain text.
  const [row] = await backend.db.system('select encrypted_password from auth.users where id = $1', [id]);
  assert.ok(!JSON.stringify(row).includes(PASSWORD));
});

test('errors have the codes that the client library expects', async () => {
  const { own, email } = await person();
  const { email: other } = await person();
  // Each case holds the expected code, a description for the failure message and the call. The
  // calls are functions so that they run one after another in the loop, not while the list is
  // built.
  const cases: [string, string, () => Promise<{ error: unknown }>][] = [
    [
      'user_already_exists',
      'an address that has an account',
      () => client().auth.signUp({ email, password: PASSWORD }),
    ],
    ['weak_password', 'a short password', () => client().auth.signUp({ email: 'new@example.test', password: 'short' })],
    ['validation_failed', 'no address', () => client().auth.signUp({ email: 'nobody', password: PASSWORD })],
    ['anonymous_provider_disabled', 'no name at all', () => client().auth.signInAnonymously()],
    ['invalid_credentials', 'a wrong password', () => signIn(email, 'something else')],
    ['invalid_credentials', 'an unknown address', () => signIn('unknown@example.test')],
    ['otp_expired', 'a made-up link', () => client().auth.verifyOtp({ token_hash: 'x', type: 'email' })],
    ['refresh_token_not_found', 'a made-up token', () => client().auth.refreshSession({ refresh_token: 'x' })],
    ['same_password', 'the old password as the new one', () => own.auth.updateUser({ password: PASSWORD })],
    ['email_exists', 'the address of another account', () => own.auth.updateUser({ email: other })],
    ['not_admin', 'accounts of others', () => own.auth.admin.listUsers()],
  ];
  for (const [code, what, ask] of cases) {
    const { error } = await ask();
    assert.equal((error as { code?: string } | null)?.code, code, what);
  }
  // Malformed input, sent without the client library: nothing, the wrong JSON type, objects
  // instead of strings, a NUL character, the name of an inherited property and 9000 nested arrays.
  // Each of the six bodies goes to five paths, and any status from 400 to 499 will do, but a
  // server error fails the test.
  const bodies = [
    '',
    '[]',
    '{"email":{"a":1},"password":["b"]}',
    '{"email":"\\u0000@x.y","password":"1234567"}',
    '{"type":"__proto__","token_hash":"x"}',
    `{"email":"deep@example.test","password":"1234567","data":{"a":${'['.repeat(9000)}${']'.repeat(9000)}}}`,
  ];
  for (const body of bodies) {
    for (const path of ['signup', 'token?grant_type=password', 'token?grant_type=refresh_token', 'verify', 'token']) {
      const { status } = await fetch(`${backend.url}/auth/v1/${path}`, { method: 'POST', body });
      assert.ok(status >= 400 && status < 500, `${path} answers ${status} to ${body}`);
    }
  }
});

test('a lost token refresh can be repeated, while reusing an older token ends the session', async () => {
  const { session } = await person();
  // Returns either the new refresh token or the error code, so that one comparison covers both
  // outcomes.
  const renew = async (token: string) => {
    const { data, error } = await client().auth.refreshSession({ refresh_token: token });
    return data.session?.refresh_token ?? (error as { code?: string }).code!;
  };
  const first = session.refresh_token;
  const second = await renew(first);
  assert.notEqual(second, first);
  assert.equal(await renew(first), second, 'a retry after a lost response');
  const third = await renew(second);
  // The first token is two generations old by now, but it was replaced only a moment ago. It
  // yields the session's current token instead of a fourth one.
  assert.equal(await renew(first), third, 'two windows refresh at the same time');
  // Ages all tokens by a minute, after which reuse is no longer excused by requests that overlap.
  await backend.db.system(`update auth.refresh_tokens set updated_at = now() - interval '1 minute'`);
  // The direct predecessor of the current token still works at this age. This must be checked
  // before the next line, which ends the session.
  assert.equal(await renew(second), third, 'a retry after a lost response and a minute of sleep');
  assert.equal(await renew(first), 'refresh_token_already_used');
  assert.equal(await renew(third), 'refresh_token_already_used', 'the stolen session has ended, too');
});

test('after the data were deleted, old sessions are refused and the user can sign up again', async () => {
  const { email, session } = await person();
  // A second backend with its own empty data stands in for one whose data were deleted.
  const anew = await testBackend(bare);
  try {
    const { auth } = anew.client();
    // The calls are awaited in this order. Signing up comes last, since the sign-in before it must
    // find no account.
    const answers = [
      await auth.getUser(session.access_token),
      await auth.refreshSession({ refresh_token: session.refresh_token }),
      await auth.signInWithPassword({ email, password: PASSWORD }),
      await auth.signUp({ email, password: PASSWORD }),
    ];
    assert.deepEqual(
      answers.map(({ error }) => error?.code),
      ['bad_jwt', 'refresh_token_not_found', 'invalid_credentials', undefined],
    );
  } finally {
    await anew.close();
  }
});

test('a new password ends all other sessions and sign-in links, but not the current session', async () => {
  const { own, email } = await person();
  const elsewhere = await signIn(email);
  // The link is created before the password changes and stays unused, so its later refusal can
  // only come from the change.
  const { data } = await admin.auth.admin.generateLink({ type: 'magiclink', email });
  const { error } = await own.auth.updateUser({ password: 'another password' });
  assert.equal(error, null);
  assert.equal((await own.auth.getUser()).error, null);
  assert.equal((await elsewhere.own.auth.getUser()).error?.name, 'AuthSessionMissingError');
  assert.equal((await elsewhere.own.auth.refreshSession()).data.session, null);
  const link = await client().auth.verifyOtp({ token_hash: data.properties!.hashed_token, type: 'magiclink' });
  assert.equal(link.error?.code, 'otp_expired');
  assert.equal((await signIn(email)).error?.code, 'invalid_credentials');
  assert.equal((await signIn(email, 'another password')).error, null);
});

test('signing out ends this session, the other ones or all of them, as requested', async () => {
  const { own, email } = await person();
  const devices = [own, (await signIn(email)).own, (await signIn(email)).own] as const;
  // Asks the server about each device and returns one boolean per device, in the order of
  // `devices`.
  const open = () => Promise.all(devices.map(async (device) => (await device.auth.getUser()).error === null));
  const [one, two, three] = devices;
  await one.auth.signOut({ scope: 'local' });
  assert.deepEqual(await open(), [false, true, true]);
  await two.auth.signOut({ scope: 'others' });
  assert.deepEqual(await open(), [false, true, false]);
  // This session is newer than the "others" sign-out. It shows that signing out without a scope
  // ends every session of the user, not just the caller's.
  const again = (await signIn(email)).own;
  await two.auth.signOut();
  assert.equal((await again.auth.getUser()).data.user, null);
  assert.deepEqual(await open(), [false, false, false]);
  await three.auth.signOut();
});

test('a sign-in link works once, also for people without an account', async () => {
  const { email: known } = await person();
  for (const email of [known, 'first.time@example.test']) {
    const { data, error } = await admin.auth.admin.generateLink({ type: 'magiclink', email });
    assert.equal(error, null);
    const token_hash = data.properties!.hashed_token;
    // The array elements are awaited in turn, so the second attempt reuses a link that the first
    // has already spent.
    const [first, second] = [
      await client().auth.verifyOtp({ token_hash, type: 'email' }),
      await client().auth.verifyOtp({ token_hash, type: 'email' }),
    ];
    assert.equal(first.data.user?.email, email.toLowerCase());
    assert.ok(first.data.session);
    assert.equal(second.error?.code, 'otp_expired');
  }
  const late = await admin.auth.admin.generateLink({ type: 'magiclink', email: known });
  // Makes the unused link two hours old, so that it fails because of its age and not because of an
  // earlier use.
  await backend.db.system(`update auth.one_time_tokens set created_at = now() - interval '2 hours'`);
  const { error } = await client().auth.verifyOtp({
    token_hash: late.data.properties!.hashed_token,
    type: 'magiclink',
  });
  assert.equal(error?.code, 'otp_expired');
});

test('servers with the secret key manage accounts', async () => {
  await person();
  await person();
  const page = await admin.auth.admin.listUsers({ page: 1, perPage: 2 });
  assert.deepEqual([page.data.users.length, (page.data as { nextPage?: number }).nextPage], [2, 2]);
  const email = 'staff@example.test';
  const made = await admin.auth.admin.createUser({
    email,
    password: PASSWORD,
    email_confirm: true,
    app_metadata: { team: 1 },
    user_metadata: { a: 1, b: 2 },
  });
  const id = made.data.user!.id;
  const { own } = await signIn(email);
  // The metadata are merged at the top level only: `a: null` removes `a`, `b` stays because it
  // isn't mentioned, and the null inside `c` is kept as a value.
  const changed = await admin.auth.admin.updateUserById(id, {
    user_metadata: { a: null, c: { d: null } },
    ban_duration: '24h',
  });
  assert.deepEqual(changed.data.user?.user_metadata, { b: 2, c: { d: null } });
  assert.deepEqual(changed.data.user?.app_metadata, { provider: 'email', providers: ['email'], team: 1 });
  assert.equal((await signIn(email)).error?.code, 'user_banned');
  // The ban also stops a session that was opened before it.
  assert.equal((await own.auth.refreshSession()).error?.code, 'user_banned');
  await admin.auth.admin.updateUserById(id, { ban_duration: 'none' });
  assert.equal((await signIn(email)).error, null);
  assert.equal((await admin.auth.admin.getUserById(id)).data.user?.email, email);
  assert.equal((await admin.auth.admin.deleteUser(id)).error, null);
  assert.equal((await admin.auth.admin.getUserById(id)).error?.code, 'user_not_found');
  // This client still holds a token from before the deletion, so the server has to look up the
  // account and not just check the token.
  assert.equal((await own.auth.getUser()).error?.code, 'user_not_found');
  assert.equal((await signIn(email)).error?.code, 'invalid_credentials');
});

test('guessing passwords is rate limited per IP address, so the owner can still sign in elsewhere', async () => {
  const { email } = await person();
  // A raw request can set the sender's address in the header. The result is the error code, or the
  // status if there is none, hence 200 for a success.
  const guess = async (password: string, from: string) => {
    const answer = await fetch(`${backend.url}/auth/v1/token?grant_type=password`, {
      method: 'POST',
      headers: { 'x-forwarded-for': from },
      body: JSON.stringify({ email, password }),
    });
    return ((await answer.json()) as { code?: string }).code ?? answer.status;
  };
  // All 40 guesses are sent at once, so the limit must also hold for parallel requests: 30
  // passwords are checked and the other 10 guesses are turned away. After that, even the right
  // password is refused from this address.
  const guesses = await Promise.all(Array.from({ length: 40 }, (_, i) => guess(`guess ${i}`, '203.0.113.5')));
  assert.equal(guesses.filter((code) => code === 'invalid_credentials').length, 30);
  assert.equal(await guess(PASSWORD, '203.0.113.5'), 'over_request_rate_limit');
  assert.equal(await guess(PASSWORD, '203.0.113.6'), 200);
});

test('nobody can sign up with a password when test mode is off', async () => {
  const closed = await testBackend({ ...bare, testMode: false });
  try {
    const { error } = await closed.client().auth.signUp({
      email: 'a@b.test',
      password: PASSWORD,
    });
    assert.equal(error?.code, 'signup_disabled');
  } finally {
    await closed.close();
  }
});
