import { type App, network, signUp, startLink, TestPhone, until } from '../../tests/support/testPhone';
import { LINKED_DEV_KEY } from './linkedDev';

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
});

const modules = () => ({
  prefs: require('@/foundation/stores/prefs') as typeof import('@/foundation/stores/prefs'),
  keys: require('@/keys/keyRing') as typeof import('@/keys/keyRing'),
  broadcasts:
    require('@/features/groups/broadcasts/broadcastLists') as typeof import('@/features/groups/broadcasts/broadcastLists'),
  links: require('./linkedComputers') as typeof import('./linkedComputers'),
});
type LinkApp = App & ReturnType<typeof modules>;

/** Approves a link on the phone, and returns the secrets that the computer receives. */
async function approve(phone: LinkApp) {
  const user = await signUp(phone);
  await phone.keys.setupKeys(user.id);
  const code = await startLink(phone);
  const secrets = (await phone.links.linkSecrets(user, code))!;
  const dev = globalThis.crypto.randomUUID();
  const { error } = await phone.backend.supabase.rpc('link_approve', { code, sealed: 'sealed', dev });
  expect(error).toBeNull();
  return { user, secrets: { ...secrets, dev } };
}

const nothing = { user: null, accountId: null };

test('A linked computer has the account and its keys until the phone logs it out', async () => {
  const phone = new TestPhone().start(modules);
  const { user, secrets } = await approve(phone);
  expect(secrets.password).toBeUndefined();
  const device = new TestPhone();
  const computer = device.start(modules);
  expect(await computer.links.signInLinked(secrets)).toBe(true);
  expect(computer.state.session.get().user).toEqual(user);
  expect(computer.keys.myRing()).toEqual(phone.keys.myRing());
  computer.prefs.writePref('aiChat', '[{"content":"private"}]');
  const people = [user.id, phone.keys.myRing()!.userId];
  computer.broadcasts.saveBroadcast({ id: 'b1', name: 'Customers', people, created: 1 });
  computer.broadcasts.noteSent('b1', { text: 'Private offer', at: 1, to: 2 });
  computer.prefs.flushPrefs();

  expect(await phone.links.logOutComputers()).toBe(true);
  const later = device.start(modules);
  const dropDrafts = jest.fn();
  later.steps.onSignOut.add('drafts', dropDrafts);
  await until(() => later.state.session.get().ready && !later.state.session.get().accountId);
  await until(async () => (await device.keyValue.getItem(LINKED_DEV_KEY)) === null);
  // The drafts and lists are deleted too, because the computer may be shared.
  expect(dropDrafts).toHaveBeenCalled();
  expect(['aiChat', later.account.stashPref(user.id)].map((name) => later.prefs.readPref(name, ''))).toEqual(['', '']);
  expect(later.broadcasts.sentTo('b1')).toEqual([]);
  expect(await later.keys.loadKeys(user.id)).toBe(false);
  expect(phone.state.session.get().user).toEqual(user);
  expect((await phone.backend.supabase.auth.getUser()).error).toBeNull();
});

test('The phone sees when a computer was last used, and stays signed in when the computer signs out', async () => {
  const phone = new TestPhone().start(modules);
  const { secrets } = await approve(phone);
  const listed = async () => (await phone.backend.supabase.from('linked_devices').select('last_seen')).data!;
  const device = new TestPhone();
  await device.start(modules).links.signInLinked(secrets);
  const [linked] = await listed();

  const computer = device.start(modules);
  await until(async () => (await listed())[0]!.last_seen > linked!.last_seen);
  await computer.signOut.signOut();
  expect((await phone.backend.supabase.auth.getUser()).error).toBeNull();
  expect(await listed()).toEqual([]);
});

test('Logging out all computers from one of them leaves the phone signed in', async () => {
  const phone = new TestPhone().start(modules);
  const { secrets } = await approve(phone);
  const computer = new TestPhone().start(modules);
  await computer.links.signInLinked(secrets);
  const isOpen = async () => !(await phone.backend.supabase.auth.getUser()).error;

  const isRemoval = (address: string) => address.includes('/linked_devices');
  network.disturb((address) => (isRemoval(address) ? Response.json({}, { status: 500 }) : undefined));
  expect([await computer.links.logOutComputers(), await isOpen()]).toEqual([false, true]);
  network.disturb();
  expect([await computer.links.logOutComputers(), await isOpen()]).toEqual([true, true]);
  expect((await computer.backend.supabase.auth.getUser()).error).toBeTruthy();
});

test.each([
  ['the keys are damaged', { ring: '{}' }, undefined],
  ['the session belongs to another user', { userId: '00000000-0000-4000-8000-000000000000' }, undefined],
  ['it cannot be registered, so that the phone could not log it out', {}, 'linked_bind'],
  ['its profile does not load', {}, '/profiles'],
])('A computer keeps neither session nor keys when %s', async (_, change, lost) => {
  const { user, secrets } = await approve(new TestPhone().start(modules));
  const device = new TestPhone();
  const computer = device.start(modules);
  network.disturb((address) => (lost && address.includes(lost) ? Response.json({}, { status: 500 }) : undefined));
  expect(await computer.links.signInLinked({ ...secrets, ...change })).toBe(false);
  network.disturb();
  expect(computer.state.session.get()).toMatchObject(nothing);

  const later = device.start(modules);
  await until(() => later.state.session.get().ready);
  expect(later.state.session.get()).toMatchObject(nothing);
  expect(await later.keys.loadKeys(user.id)).toBe(false);
  expect(await device.keyValue.getItem(LINKED_DEV_KEY)).toBeNull();
});
