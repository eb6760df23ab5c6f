import { type Person, person, textOf } from '../../tests/support/testPeople';
import { network, signInBySms, TestPhone, until } from '../../tests/support/testPhone';

const more = () => ({
  start: require('./accountStart') as typeof import('./accountStart'),
  signups: require('./slots') as typeof import('./slots'),
  link: require('@/foundation/links/deferredLink') as typeof import('@/foundation/links/deferredLink'),
  prefs: require('@/foundation/stores/prefs') as typeof import('@/foundation/stores/prefs'),
  pin: require('@/session/pinDue') as typeof import('@/session/pinDue'),
  list: require('@/messaging/list/chatList') as typeof import('@/messaging/list/chatList'),
  outbox: require('@/messaging/outbox/outbox') as typeof import('@/messaging/outbox/outbox'),
  companion: require('@/foundation/phone/companion') as typeof import('@/foundation/phone/companion'),
  replies: require('./push/notificationReplies') as typeof import('./push/notificationReplies'),
});
type App = Person<ReturnType<typeof more>>;
const newPerson = (name: string): Promise<App> => person(name, { more });
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

beforeEach(() => {
  jest.spyOn(console, 'warn').mockImplementation();
});

test('A link waits for the PIN, and is forgotten when the account signs out', async () => {
  const app = await newPerson('Awa');
  await app.chats.setPin('111222');
  // The last check was long ago.
  app.prefs.writePref(`pinOk.${app.id}`, '1');
  const opened: string[] = [];
  const open = (path: string) => opened.push(path);

  app.link.rememberLink('/join/ABCDEF');
  app.start.startAccount(app.id, open);
  await until(app.pin.pinDue);
  await pause(1500);
  expect(opened).toEqual([]);
  app.pin.notePinPassed(app.id);
  await until(() => opened.length);
  expect(opened).toEqual(['/join/ABCDEF']);

  app.link.rememberLink('/join/GHIJKL');
  app.start.startAccount(app.id, open);
  app.account.setActiveUid(null);
  await pause(1800);
  expect(opened).toEqual(['/join/ABCDEF']);
});

test('Features can act when an account starts and when its keys are available', async () => {
  const first = await newPerson('Awa');
  // A new phone of the same user. The keys are on the old one.
  const app = new TestPhone().start(() => ({
    ...more(),
    keys: require('@/keys/keyRing') as typeof import('@/keys/keyRing'),
  }));
  await signInBySms(app, first);
  const steps: string[] = [];
  app.signups.onAccountStart.add('one', () => void steps.push('start'));
  app.signups.onAccountReady.add('two', () => void steps.push(`ready with keys: ${app.keys.myRing() !== null}`));
  let backup: '/restore-backup' | undefined = '/restore-backup';
  app.signups.onOfferRestore.add('three', (_, offer) => backup && offer(backup));

  expect(await app.start.startAccount(first.id, () => {})).toBe('/restore-backup');
  backup = undefined;
  expect(await app.start.startAccount(first.id, () => {})).toBe('/restore-keys');
  expect(steps).toEqual(['start', 'start']);
  await app.keys.skipRestore(first.id);
  expect(await app.start.startAccount(first.id, () => {})).toBeUndefined();
  expect(steps).toEqual(['start', 'start', 'start', 'ready with keys: true']);
});

test('Replies from notifications are stored at once and in order, and those of another account are not sent', async () => {
  const [app, other] = [await newPerson('Awa'), await newPerson('Bello')];
  const conv = await app.chats.startChat(other.id);
  const held = [
    { conv, uid: app.id, text: ' One ' },
    { conv, uid: other.id, text: 'Not mine' },
    { conv, uid: app.id, text: '  ' },
    { conv, text: 'Two' },
    { conv, uid: app.id, emoji: '👍', text: 'Three' },
  ];
  app.companion.RuzuCall.takePendingReplies = () => JSON.stringify(held);
  network.setOnline(false);
  // The phone pauses the app while the second reply is stored.
  const now = Date.now();
  const clock = jest.spyOn(Date, 'now');
  for (let calls = 0; calls < 3; calls++) clock.mockReturnValueOnce(now);
  clock.mockReturnValue(now + 50);
  await app.replies.sendPendingReplies();
  clock.mockRestore();
  // The app closes before any reply is sent.
  const again = await app.restart();
  expect((await again.outbox.pendingFor(conv)).map(({ body }) => body)).toEqual(['One', 'Two', 'Three']);

  network.setOnline(true);
  await again.keys.loadKeys(app.id);
  await again.outbox.startOutbox();
  const sent = () => other.messages.loadMessages(conv);
  await until(async () => (await sent()).length === 3);
  expect((await sent()).map(({ body }) => body)).toEqual(['Three', 'Two', 'One']);
});

test('A reply is sent while the app is closed, with no screen and no keys in memory', async () => {
  const [app, other] = [await newPerson('Awa'), await newPerson('Bello')];
  const conv = await app.chats.startChat(other.id);
  const alone = await app.restart();
  alone.account.setActiveUid(null);
  await alone.replies.sendReply({ conv, uid: app.id, text: 'From the notification' });
  expect((await other.messages.loadMessages(conv)).map(({ body }) => body)).toEqual(['From the notification']);
});

test('A planned message that the backend could not send to a new phone is sent by the app as soon as it hears of it', async () => {
  const [app, other] = [await newPerson('Awa'), await newPerson('Bello')];
  const conv = await app.chats.startChat(other.id);
  const later = Date.now() + 3_600_000;
  await app.messages.scheduleMessage(textOf(conv, 'Happy birthday'), later);
  const { data } = await app.backend.supabase.from('scheduled_messages').select().throwOnError();
  network.disturb((address) => (address.includes('refused=eq.') ? Response.json(data) : undefined));
  const stop = app.list.startChatList(app.id);
  await until(() => app.backend.supabase.getChannels().some(({ state }) => state === 'joined'));
  await app.messages.scheduleMessage(textOf(conv, 'Another'), later);
  await until(async () => (await other.messages.loadMessages(conv))[0]?.body === 'Happy birthday');
  stop();
});
