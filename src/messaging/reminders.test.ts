import type { NewReminder } from './reminders';
import type { Message } from './types';

/** The notifications on the screen. */
const shown: { id: string; title: string; body: string; data: unknown }[] = [];
const close = (id: string) => shown.splice(0, Infinity, ...shown.filter((notice) => notice.id !== id));
const registration = {
  active: {
    postMessage({ show }: { show?: (typeof shown)[number] }) {
      if (!show) return;
      close(show.id);
      shown.push(show);
    },
  },
  getNotifications: async ({ tag }: { tag?: string }) =>
    shown.filter(({ id }) => !tag || id === tag).map(({ id }) => ({ tag: id, close: () => close(id) })),
};

const HOUR = 3_600_000;
let missedChanges: typeof import('./cache/missedChanges');
let reminders: typeof import('./reminders');
let searchIndex: typeof import('./searchIndex');
let prefs: typeof import('@/foundation/stores/prefs');
beforeEach(() => {
  jest.useFakeTimers({ now: new Date(2025, 2, 1, 23, 30) });
  Object.assign(globalThis, { Notification: { permission: 'granted' } });
  const serviceWorker = { register: async () => registration, ready: registration };
  Object.defineProperty(navigator, 'serviceWorker', { value: serviceWorker, configurable: true });
  const locks = { request: async (_: string, work: () => unknown) => work() };
  Object.defineProperty(navigator, 'locks', { value: locks, configurable: true });
  shown.length = 0;
  jest.isolateModules(() => {
    missedChanges = require('./cache/missedChanges');
    reminders = require('./reminders');
    searchIndex = require('./searchIndex');
    prefs = require('@/foundation/stores/prefs');
  });
});
afterEach(() => jest.useRealTimers());

/** Advances the clock in two steps, so that promises from the first timers can settle. */
async function pass(ms: number) {
  await jest.advanceTimersByTimeAsync(ms - 1);
  await jest.advanceTimersByTimeAsync(1);
}

const reminder = (messageId: string, at: number, title = messageId): NewReminder => ({
  messageId,
  messageAt: '2025-03-01T10:00:00Z',
  conv: 'chat',
  at,
  title,
  body: 'Awa: the keys',
  writer: 'Awa',
});

test('A reminder is shown once, at its time, and opens its message; a newer one replaces it', async () => {
  const now = Date.now();
  await reminders.setReminder(reminder('a', now + HOUR, 'first'));
  await reminders.setReminder(reminder('a', now + 2 * HOUR, 'second'));
  await reminders.setReminder(reminder('b', now + HOUR));
  await reminders.cancelReminder('b');
  expect([reminders.reminderFor('a')?.at, reminders.reminderFor('b')]).toEqual([now + 2 * HOUR, undefined]);

  await pass(1.5 * HOUR);
  expect(shown).toEqual([]);
  await pass(HOUR);
  const data = { conversationId: 'chat', messageId: 'a', messageAt: '2025-03-01T10:00:00Z' };
  expect(shown).toMatchObject([{ title: 'second', data }]);
  expect(reminders.reminderFor('a')).toBeUndefined();
});

test('The reminder of an event keeps the one that the user set for its message; cancelling removes both', async () => {
  const now = Date.now();
  const event = { ...reminder('a', now + 2 * HOUR, 'event'), isOfEvent: true };
  await reminders.setReminder(reminder('a', now + HOUR, 'own'));
  await reminders.setReminder(event);
  await pass(3 * HOUR);
  expect(shown.map(({ title }) => title)).toEqual(['own', 'event']);

  await reminders.setReminder({ ...event, at: Date.now() + HOUR });
  expect(reminders.reminderFor('a')).toBeDefined();
  await reminders.cancelReminder('a');
  expect(reminders.reminderFor('a')).toBeUndefined();
  await pass(3 * HOUR);
  expect(shown).toEqual([]);
});

test('A reminder follows an edit of its message, and ends with its deletion, even if it is already on the screen', async () => {
  const now = Date.now();
  for (const id of ['deleted', 'edited']) await reminders.setReminder(reminder(id, now + HOUR));
  await reminders.setReminder(reminder('later', now + 3 * HOUR));
  await pass(2 * HOUR);
  expect(shown.map(({ title }) => title)).toEqual(['deleted', 'edited']);
  searchIndex.removeMessages('chat', ['deleted']);
  const changed = ['edited', 'later'].map((id) => ({
    id,
    conversation_id: 'chat',
    kind: 'text',
    body: `*${id}* text`,
    edited_at: '2025-03-01T11:00:00Z',
  }));
  await missedChanges.changeStored('me', changed as Message[]);
  await pass(2 * HOUR);
  expect(shown.map(({ title, body }) => [title, body])).toEqual([
    ['edited', 'Awa: edited text'],
    ['later', 'Awa: later text'],
  ]);
});

test('Locking a chat hides the texts of its reminders', async () => {
  await reminders.setReminder(reminder('a', Date.now() + HOUR));
  await reminders.setReminder({ ...reminder('b', Date.now() + HOUR), conv: 'other' });
  await reminders.hideReminderTexts('chat', 'A locked chat');
  await pass(2 * HOUR);
  expect(shown.map(({ title, body }) => [title, body]).sort()).toEqual([
    ['a', 'A locked chat'],
    ['b', 'Awa: the keys'],
  ]);
});

test.each([
  ['Signing out deletes all reminders', () => reminders.clearReminders()],
  ['A reminder does not show the text of a deleted message', () => searchIndex.removeMessages('chat', ['a'])],
])('%s', async (_, act) => {
  await reminders.setReminder(reminder('a', Date.now() + HOUR));
  await act();
  await pass(2 * HOUR);
  expect([shown, reminders.reminderFor('a')]).toEqual([[], undefined]);
});

test('Signing out also deletes the reminders that were set in another browser tab', async () => {
  const at = Date.now() + HOUR;
  await reminders.setReminder(reminder('a', at));
  const own = prefs.readPref('messageReminders', '');
  prefs.writePref('messageReminders', '{}');
  expect(reminders.reminderFor('a')).toBeUndefined();
  prefs.writePref('messageReminders', own);
  await reminders.clearReminders();
  await pass(2 * HOUR);
  expect(shown).toEqual([]);
});

test('"Tomorrow" means 9 a.m. on the next day', () => {
  expect(new Date(reminders.reminderTimes().tomorrow)).toEqual(new Date(2025, 2, 2, 9));
});
