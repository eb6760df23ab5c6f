import type { permissionServices } from '@/foundation/ui/permissionServices';
import type { ChatListRow } from '@/messaging/types';
import { person } from '../../../tests/support/testPeople';
import { network, signUp, TestPhone, until } from '../../../tests/support/testPhone';
import { arrivals, mayRing } from './arrivals';
import { effectOf, isShownInFront } from './pushData';

const CHAT = '0d22d198-52f1-4c0a-9d3e-1f2a3b4c5d6e';
const chat = (params = {}) => ({ open: { pathname: '/chat/[id]', params: { id: CHAT, ...params } } });
const call = { type: 'call', callId: 'c1', conversationId: CHAT, callerName: 'Awa', video: true };
const callScreen = (answer: string, name = 'Awa') => ({
  open: {
    pathname: '/call/[id]',
    params: { id: 'c1', role: 'callee', conv: CHAT, video: '1', name, answer },
  },
});

test.each<[string, Record<string, unknown>, string | null, boolean, unknown]>([
  ['a message', { conversationId: CHAT }, null, false, chat()],
  ['a reminder', { conversationId: CHAT, messageId: 'm', messageAt: 5 }, null, false, chat({ jump: 'm', jat: '5' })],
  ['a call', call, null, false, callScreen('0')],
  [
    'a group call, answered',
    { ...call, group: true, groupTitle: 'Family' },
    'answer',
    false,
    callScreen('1', 'Family'),
  ],
  ['a call, declined', call, 'decline', false, { decline: 'c1' }],
  ['a call that is over', { ...call, type: 'call_cancel' }, null, false, null],
  [
    'an update of a channel',
    { type: 'channel', channelId: 'c1' },
    null,
    false,
    { open: { pathname: '/channel/[id]', params: { id: 'c1' } } },
  ],
  ['a new sign-in', { type: 'signin' }, null, false, { open: '/settings/devices' }],
  ['a payment by scan', { type: 'payment' }, null, false, { open: '/wallet' }],
  ['an event with a call link', { url: 'ruzuvavi://l/abc?k=x' }, null, false, { open: '/l/abc?k=x' }],
  ['an event that names another screen', { url: 'ruzuvavi://settings/delete-account' }, null, false, null],
  ['somebody who joined', { joined: true }, null, false, null],
  [
    'a message, while the PIN is due',
    { conversationId: CHAT, messageId: 'm' },
    null,
    true,
    { remember: `/chat/${CHAT}` },
  ],
  ['a wrong chat, while the PIN is due', { conversationId: '../settings' }, null, true, null],
  ['a sign-in, while the PIN is due', { type: 'signin' }, null, true, null],
  ['a call, while the PIN is due', call, null, true, callScreen('0')],
])('a tap on %s', (_, data, action, isPinDue, effect) => {
  expect(effectOf({ data, action }, isPinDue)).toEqual(effect);
});

test('In the foreground, a notification for the open chat is not shown', () => {
  const shown = (data: object, open: string | null = CHAT) => isShownInFront(data, open);
  expect([shown({ conversationId: CHAT }), shown(call), shown({ type: 'msg_del' })]).toEqual([false, false, false]);
  expect([
    shown({ conversationId: 'other' }),
    shown({ conversationId: CHAT }, null),
    shown({ conversationId: CHAT, messageId: 'reminder' }),
    shown({ joined: true }),
  ]).toEqual([true, true, true, true]);
});

test('A browser notifies once of each message that others have sent since it was opened', () => {
  const row = (more: Partial<ChatListRow>): ChatListRow =>
    ({
      conversation_id: 'a',
      last_id: '1',
      last_sender: 'awa',
      last_at: '2026-01-02T00:00:00Z',
      unread: 1,
      ...more,
    }) as ChatListRow;
  const since = Date.parse('2026-01-01T00:00:00Z');
  const told = (before: ChatListRow[] | null, now: ChatListRow[]) => arrivals(before, now, 'me', since).length;
  const first = row({});
  expect(told([row({ last_id: '0', unread: 0 })], [first])).toBe(1);
  expect(told([first], [row({ last_id: '2', unread: 2 })])).toBe(1);
  expect(told(null, [first])).toBe(1);
  expect(told([first], [row({ last_body: 'opened by now' })])).toBe(0);
  expect(told([first], [row({ last_id: '2', last_sender: 'me', unread: 0 })])).toBe(0);
  const answered = row({ last_id: '2', last_sender: 'me', unread: 2 });
  expect([told([first], [answered]), told([], [answered]), told(null, [answered])]).toEqual([1, 1, 0]);
  expect(told([row({ unread: 0 })], [row({ last_id: '2', unread: 0 })])).toBe(0);
  expect(told(null, [row({ last_at: '2025-12-31T00:00:00Z' })])).toBe(0);

  const urgent = { urgent: true };
  expect([mayRing(row({ kind: 'direct' }), true, urgent), mayRing(row({ kind: 'direct' }), true, {})]).toEqual([
    true,
    false,
  ]);
  expect(mayRing(row({ kind: 'group' }), true, urgent)).toBe(false);
});

// A library sets this global to detect wrong imports, and throws when the test loads the app for a second phone.
Object.assign(globalThis, { __fbBatchedBridgeConfig: undefined });

test('A browser does not notify of customers while the notifications of the shop are off', async () => {
  const more = () => ({
    quiet: require('./quietShop') as typeof import('./quietShop'),
    shop: require('@/features/shop') as typeof import('@/features/shop'),
  });
  const [awa, ben] = [await person('Awa', { withKeys: false, more }), await person('Ben', { withKeys: false, more })];
  await awa.shop.editBusiness({ on: true });
  await ben.shop.editBusiness({ on: true });
  const customers = await ben.chats.startBusinessChat(awa.id);
  const purchases = await awa.chats.startBusinessChat(ben.id);
  const isQuiet = (conversation_id: string) => awa.quiet.isFromQuietShop({ conversation_id, kind: 'business' }, awa.id);
  expect(await isQuiet(customers)).toBe(false);
  await awa.shop.editBusiness({ quiet: true });
  expect([await isQuiet(customers), await isQuiet(purchases)]).toEqual([true, false]);
});

describe('A phone with a push service', () => {
  const load = () => ({
    pin: require('@/session/pinDue') as typeof import('@/session/pinDue'),
    push: require('./registration') as typeof import('./registration'),
    notifications: (require('@/platform/notifications') as typeof import('@/platform/notifications')).notifications,
    permissions: (require('@/foundation/ui/permissionServices') as { permissionServices: typeof permissionServices })
      .permissionServices,
  });

  /** The push procedures that the backend was called with, in order. */
  let calls: string[];
  beforeEach(() => {
    calls = [];
    jest.spyOn(console, 'warn').mockImplementation();
    network.disturb((address) => {
      const name = /rpc\/(\w*register_push_token)/.exec(address)?.[1];
      if (name) calls.push(name);
      return undefined;
    });
  });

  async function phone(serviceToken: () => Promise<string>) {
    const device = new TestPhone();
    const app = device.start(load);
    const granted = async () => ({ granted: true, canAskAgain: false });
    app.permissions.notifications = async () => ({ status: granted, ask: granted });
    Object.assign(app.notifications, { isReachable: true, deviceToken: async () => 'device', serviceToken });
    const { id } = await signUp(app);
    return { app, id, stored: (key: string) => device.keyValue.getItem(key) };
  }

  test('is registered once a week or on request, and unregistered at sign-out', async () => {
    const { app, id, stored } = await phone(async () => 'token');
    await app.push.registerPush(id);
    await app.push.registerPush(id);
    expect(calls).toEqual(['register_push_token']);
    await app.push.retryPushRegistration();
    expect(calls).toHaveLength(2);
    await app.signOut.signOut();
    expect(calls.slice(2)).toEqual(['unregister_push_token']);
    expect([await stored(app.push.TOKEN_KEY), await stored(app.push.REG_KEY)]).toEqual([null, null]);
  });

  test('is registered as soon as its push service works', async () => {
    const { app, id } = await phone(async () => 'token');
    let works = false;
    const deviceToken = async () => {
      Object.assign(app.notifications, { isReachable: works });
      return works ? 'device' : '';
    };
    Object.assign(app.notifications, { deviceToken });
    await app.push.registerPush(id);
    expect(calls).toEqual([]);
    works = true;
    await app.push.retryPushRegistration();
    expect(calls).toEqual(['register_push_token']);
  });

  test('is registered again after its session was ended on another device, and removes its notifications meanwhile', async () => {
    const { app, id } = await phone(async () => 'token');
    const dismiss = jest.fn(async () => {});
    Object.assign(app.notifications, { shown: async () => [{ id: 'news', data: {} }], dismiss });
    await app.push.registerPush(id);
    await app.signOut.sessionLost();
    expect(dismiss).toHaveBeenCalledWith('news');
    app.account.setActiveUid(id);
    app.pin.noteNoPin(id);
    await app.push.registerPush(id);
    expect(calls).toEqual(['register_push_token', 'register_push_token']);
  });

  test.each([
    ['before the token is known', false],
    ['while the backend stores it', true],
  ])('keeps no registration of an account that signs out %s', async (_, isTold) => {
    let give = (_token: string) => {};
    const asked = jest.fn(() => new Promise<string>((resolve) => (give = resolve)));
    const { app, id, stored } = await phone(asked);
    const registering = app.push.registerPush(id);
    await until(() => asked.mock.calls.length);
    if (isTold) {
      give('token');
      await until(() => calls.length);
    }
    const leaving = app.signOut.signOut();
    give('token');
    await Promise.all([registering, leaving]);
    expect(calls).toEqual(isTold ? ['register_push_token', 'unregister_push_token'] : []);
    expect([await stored(app.push.TOKEN_KEY), await stored(app.push.REG_KEY)]).toEqual([null, null]);
  });

  test('keeps its token after a failed sign-out request, to unregister at the next one', async () => {
    const { app, id, stored } = await phone(async () => 'token');
    await app.push.registerPush(id);
    network.setOnline(false);
    await app.signOut.signOut();
    expect([await stored(app.push.TOKEN_KEY), await stored(app.push.REG_KEY)]).toEqual(['token', null]);
  });
});
