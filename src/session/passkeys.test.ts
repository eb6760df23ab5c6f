import { network, signInBySms, signUp, TestPhone } from '../../tests/support/testPhone';

/** Simulates the phone's fingerprint reader, which browsers lack. */
const mockLock = {
  guards: true,
  refuses: false,
  secrets: new Map<string, string>(),
  hasBiometrics: async () => true,
  ask: async () => !mockLock.refuses,
  canGuard: () => mockLock.guards,
  keep: async (name: string, secret: string) => void mockLock.secrets.set(name, secret),
  async read(name: string) {
    const secret = mockLock.secrets.get(name);
    if (!secret) return 'missing';
    return mockLock.refuses ? 'refused' : { secret };
  },
  remove: async (name: string) => void mockLock.secrets.delete(name),
};
jest.mock('@/platform/phoneLock', () => ({ phoneLock: mockLock }));

const texts = { prompt: 'Is it you?', cancel: 'Cancel' };

async function register(device = new TestPhone()) {
  const app = device.start(() => ({ passkeys: require('./passkeys') as typeof import('./passkeys') }));
  const user = await signUp(app);
  expect(await app.passkeys.registerPasskey(user.phone, texts)).toBe('ok');
  return { app, user };
}

beforeEach(() => {
  mockLock.refuses = false;
  mockLock.secrets.clear();
});

test.each([true, false])('A passkey signs in without a code (kept behind the fingerprint: %s)', async (guards) => {
  mockLock.guards = guards;
  const { app, user } = await register();
  expect(mockLock.secrets.size).toBe(guards ? 1 : 0);
  await app.signOut.signOut();
  const asked: string[] = [];
  network.disturb((address) => void asked.push(address));

  mockLock.refuses = true;
  expect(await app.passkeys.signInWithPasskey(user.phone, texts)).toBe('cancelled');
  expect(await app.passkeys.signInWithPasskey('+237650000000', texts)).toBe('none');
  expect(asked).toHaveLength(1);
  mockLock.refuses = false;
  expect(await app.passkeys.signInWithPasskey(user.phone, texts)).toBe('ok');
  expect(app.state.session.get().user).toEqual(user);

  const [row, ...others] = await app.passkeys.listPasskeys();
  expect(others).toEqual([]);
  expect(row).toMatchObject({ id: await app.passkeys.localPasskeyId(user.phone), last_used_at: expect.any(String) });
  expect(await app.passkeys.removePasskey(row!.id)).toBe(true);
  expect(await app.passkeys.localPasskeyPhones()).toEqual([]);
  expect(mockLock.secrets.size).toBe(0);
});

test('A passkey whose key the phone has deleted is no longer offered', async () => {
  mockLock.guards = true;
  const { app, user } = await register();
  mockLock.secrets.clear();
  expect(await app.passkeys.signInWithPasskey(user.phone, texts)).toBe('failed');
  expect(await app.passkeys.localPasskeyPhones()).toEqual([]);
});

test('A passkey that was removed on another phone is refused, and so is one above the limit', async () => {
  const { app, user } = await register();
  for (let count = 1; count < 5; count++) expect(await app.passkeys.registerPasskey(user.phone, texts)).toBe('ok');
  expect(await app.passkeys.registerPasskey(user.phone, texts)).toBe('limit');
  await app.backend.supabase.from('passkeys').delete().eq('user_id', user.id);
  expect(await app.passkeys.signInWithPasskey(user.phone, texts)).toBe('wrong');
});

test('Signing in by code ends the passkeys of other phones, but not the one of this phone', async () => {
  const stranger = await register();
  const own = new TestPhone().start(() => ({ passkeys: require('./passkeys') as typeof import('./passkeys') }));
  await signInBySms(own, stranger.app);
  const { phone } = stranger.user;
  expect(await stranger.app.passkeys.signInWithPasskey(phone, texts)).toBe('wrong');
  expect(await own.passkeys.registerPasskey(phone, texts)).toBe('ok');
  await signInBySms(own, own);
  expect(await own.passkeys.signInWithPasskey(phone, texts)).toBe('ok');
});
