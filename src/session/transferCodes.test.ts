import { network, signInBySms, signUp, TEST_CODE, TestPhone, until } from '../../tests/support/testPhone';

const WINDOW_KEY = 'ruzuvavi.transferUntil';

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
});

const modules = () => ({
  keys: require('@/keys/keyRing') as typeof import('@/keys/keyRing'),
  transfer: require('./transferCodes') as typeof import('./transferCodes'),
});

/** Makes the 15 minutes of the code pass on this phone. */
async function letWindowEnd(phone: TestPhone) {
  const open = JSON.parse((await phone.keyValue.getItem(WINDOW_KEY))!);
  await phone.keyValue.setItem(WINDOW_KEY, JSON.stringify({ ...open, until: Date.now() - 1 }));
}

async function makeCode(phone: TestPhone) {
  const app = phone.start(modules);
  const user = await signUp(app);
  expect(await app.keys.setupKeys(user.id)).toBe('ok');
  const code = (await app.transfer.makeTransferCode())!;
  expect(code).toMatch(/^[A-HJ-NP-Z2-9]{4}(-[A-HJ-NP-Z2-9]{4}){2}$/);
  return { app, user, code };
}

async function arrive(phone: TestPhone, number: string, code: string) {
  const app = phone.start(modules);
  await app.code.requestCode(number);
  expect(await app.code.verifyCode(TEST_CODE)).toBe('taken');
  return { app, outcome: await app.transfer.signInWithTransferCode(code) };
}

test('A transfer code moves the account with its keys, and the old phone does not log the new one out later', async () => {
  const oldPhone = new TestPhone();
  const { app: before, user, code } = await makeCode(oldPhone);
  const ring = before.keys.myRing();
  const { app, outcome } = await arrive(new TestPhone(), user.phone, ` ${code.toLowerCase().replace('-', ' ')}`);
  expect(outcome).toBe('ok');
  expect(app.state.session.get().user).toEqual(user);
  expect(app.keys.myRing()).toEqual(ring);

  // The user signs in on the old phone again, where the code has yet to expire.
  const again = oldPhone.start(modules);
  await until(() => again.state.session.get().ready && !again.state.session.get().accountId);
  await signInBySms(again, app);
  await letWindowEnd(oldPhone);
  await again.transfer.watchTransfer();
  await until(async () => (await oldPhone.keyValue.getItem(WINDOW_KEY)) === null);
  expect((await app.backend.supabase.auth.getUser()).error).toBeNull();
});

test('An unused code expires in time, even if another user signs in on the phone meanwhile', async () => {
  const phone = new TestPhone();
  const { app, user, code } = await makeCode(phone);
  await app.signOut.signOut();
  const guest = await signUp(app, 'Guest');
  const guestPassword = app.passwords.passwords.get(guest.phone);
  await letWindowEnd(phone);
  await app.transfer.watchTransfer();
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(app.passwords.passwords.get(guest.phone)).toBe(guestPassword);

  await app.signOut.signOut();
  await app.code.requestCode(user.phone);
  expect(await app.code.verifyCode(TEST_CODE)).toBe('ok');
  await app.transfer.watchTransfer();
  await until(async () => (await phone.keyValue.getItem(WINDOW_KEY)) === null);
  expect((await arrive(new TestPhone(), user.phone, code)).outcome).toBe('wrong');
});

test('A code that is created while an earlier one expires works, and expires in time', async () => {
  const phone = new TestPhone();
  const { app, user } = await makeCode(phone);
  await letWindowEnd(phone);
  await app.transfer.watchTransfer();
  await new Promise((resolve) => setTimeout(resolve, 5));
  const code = (await app.transfer.makeTransferCode())!;
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(await phone.keyValue.getItem(WINDOW_KEY)).not.toBeNull();
  expect((await arrive(new TestPhone(), user.phone, code)).outcome).toBe('ok');
});

test('A new phone that could not set its own password does so at its next start', async () => {
  const { user, code } = await makeCode(new TestPhone());
  const phone = new TestPhone();
  network.disturb((address) => (address.endsWith('/user') ? 'unsent' : undefined));
  const { app, outcome } = await arrive(phone, user.phone, code);
  expect(outcome).toBe('ok');
  network.disturb();
  await app.transfer.watchTransfer();
  await until(async () => (await phone.keyValue.getItem(WINDOW_KEY)) === null);
  expect((await arrive(new TestPhone(), user.phone, code)).outcome).toBe('wrong');
});

test('Offline, no code is created, and nothing changes', async () => {
  const phone = new TestPhone();
  const app = phone.start(modules);
  await signUp(app);
  network.setOnline(false);
  expect(await app.transfer.makeTransferCode()).toBeNull();
  expect(await app.transfer.signInWithTransferCode('ABCD-EFGH-JKL')).toBe('wrong');
});
