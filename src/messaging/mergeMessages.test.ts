import {
  extrasIds,
  firstExpiry,
  type MergeOptions,
  mergeMessages,
  ms,
  reaches,
  replaceFor,
  vanished,
} from './mergeMessages';
import type { Message } from './types';

const at = (minute: number) => `2025-03-01T10:${String(minute).padStart(2, '0')}:00.000+00:00`;
const NOW = ms(at(50));

const message = (id: string, minute: number, more: Partial<Message> = {}): Message => ({
  id,
  conversation_id: 'chat',
  sender_id: 'awa',
  body: id,
  kind: 'text',
  created_at: at(minute),
  ...more,
});
/** A message as the backend returns it, with every column. */
const row = (id: string, minute: number, more: Partial<Message> = {}) =>
  message(id, minute, { edited_at: null, deleted_at: null, expires_at: null, meta: {}, ...more });

/** The message list of a chat, with updates from the server and from this device. */
class Chat {
  list: Message[] = [];
  private readonly sets = { serverKnown: new Set<string>(), local: new Set<string>() };

  private merge(messages: Message[], options: Pick<MergeOptions, 'fromServer'>) {
    this.list = mergeMessages(this.list, messages, { ...this.sets, now: NOW, uid: 'me', ...options });
    return this;
  }
  server = (...messages: Message[]) => this.merge(messages, { fromServer: true });
  device = (...messages: Message[]) => this.merge(messages, { fromServer: false });

  get ids() {
    return this.list.map(({ id }) => id).join(' ');
  }
  of(id: string) {
    return this.list.find((held) => held.id === id);
  }
}

test.each([
  ['2025-03-01T10:00:00.250731+00:00', Date.UTC(2025, 2, 1, 10, 0, 0, 250)],
  ['2025-03-01T11:00:00.25+01:00', Date.UTC(2025, 2, 1, 10, 0, 0, 250)],
  ['2025-03-01T10:00:00Z', Date.UTC(2025, 2, 1, 10)],
  ['soon', 0],
  ['', 0],
  [null, 0],
])('The backend time %s is parsed to the millisecond', (text, expected) => {
  expect(ms(text)).toBe(expected);
});

describe('Messages are sorted newest first, whatever order they arrive in', () => {
  test.each<[string, (chat: Chat) => Chat, string]>([
    [
      'pages and events mixed',
      (c) => c.server(row('b', 2), row('d', 4)).server(row('c', 3)).server(row('a', 1)),
      'd c b a',
    ],
    [
      'a page between loaded messages',
      (c) => c.server(row('a', 1), row('e', 9)).server(row('d', 4), row('b', 2)),
      'e d b a',
    ],
    [
      'an unsent message stays on top even if the device clock is behind',
      (c) => c.server(row('a', 5), row('b', 6)).device(message('mine', 1, { pending: true })),
      'mine b a',
    ],
    [
      'several unsent messages keep the order they were written in',
      (c) =>
        c.device(
          ...[1, 2, 3, 4].map((i) => message(`${i}`, 0, { pending: true, created_at: `2025-03-01T10:00:00.00${i}Z` })),
        ),
      '4 3 2 1',
    ],
    [
      'a sent message stays on top until the server gives its time',
      (c) =>
        c
          .server(row('a', 5))
          .device(message('mine', 1, { pending: true }))
          .device(message('mine', 1, { pending: false }))
          .server(row('b', 6)),
      'mine b a',
    ],
    [
      'with its server time, a sent message moves to its place',
      (c) =>
        c
          .server(row('a', 5), row('b', 7))
          .device(message('mine', 1, { pending: true }))
          .server(row('mine', 6)),
      'b mine a',
    ],
    [
      'expired messages are removed, also those with an invalid expiry time',
      (c) =>
        c.server(
          row('a', 1, { expires_at: at(49) }),
          row('b', 2, { expires_at: 'x' }),
          row('c', 3, { expires_at: at(51) }),
        ),
      'c',
    ],
  ])('%s', (_, act, ids) => {
    expect(act(new Chat()).ids).toBe(ids);
  });

  test('in a long chat with pages, edits and own messages at random', () => {
    const chat = new Chat();
    const all = Array.from({ length: 400 }, (_, i) =>
      row(`m${i}`, 0, { created_at: new Date(Date.UTC(2025, 0, 1) + i * 997).toISOString() }),
    );
    let seed = 7;
    const random = (limit: number) => {
      seed = (seed * 48271) % 2147483647;
      return seed % limit;
    };
    for (let i = 0; i < 300; i++) {
      const from = random(380);
      const page = all.slice(from, from + 1 + random(20));
      if (i % 3 === 0) chat.device({ ...page[0]!, pending: true });
      else chat.server(...(i % 2 ? page : page.reverse()));
    }
    const confirmed = chat.list.filter(({ pending }) => !pending);
    expect(chat.list.slice(-confirmed.length)).toEqual(confirmed);
    expect(confirmed.map(({ created_at }) => created_at)).toEqual(
      confirmed
        .map(({ created_at }) => created_at)
        .sort()
        .reverse(),
    );
    expect(new Set(chat.list.map(({ id }) => id)).size).toBe(chat.list.length);
    expect(confirmed.length).toBeGreaterThan(300);
  });
});

describe('Of two versions of a message, the right one wins', () => {
  const file = { localUri: 'file:photo', localThumb: 'file:thumb' };
  const opened = { body: 'hello', e2e: 'ok', meta: { nf: true } } as const;
  const failed = { body: '', e2e: 'fail', meta: { e2e: 1 }, envelope: 'e2e1:{}' } as const;

  test.each<[string, (chat: Chat) => Chat, Partial<Message>]>([
    [
      'a sent message never becomes pending again',
      (c) => c.server(row('m', 5)).device(message('m', 1, { pending: true })),
      { pending: false, created_at: at(5) },
    ],
    [
      'the device time never replaces the server time',
      (c) => c.server(row('m', 5)).device(message('m', 1, { body: 'edited' })),
      { body: 'edited', created_at: at(5) },
    ],
    [
      'when the server confirms a message, its local file is kept',
      (c) => c.device(message('m', 1, { pending: true, ...file })).server(row('m', 5)),
      { pending: false, created_at: at(5), ...file },
    ],
    [
      'when the outbox has sent a message, its local file is kept',
      (c) =>
        c
          .device(message('m', 1, { pending: true, progress: 0.4, ...file }))
          .device(message('m', 1, { pending: false, media_path: 'chat/x.jpg' })),
      { pending: false, progress: undefined, media_path: 'chat/x.jpg', ...file },
    ],
    [
      'a failed message becomes pending again on a retry',
      (c) => c.device(message('m', 1, { failed: true })).device(message('m', 1, { pending: true })),
      { pending: true, failed: false },
    ],
    [
      'a deleted message stays deleted when an older page arrives late',
      (c) => c.server(row('m', 5, { kind: 'deleted', body: '', deleted_at: at(6) })).server(row('m', 5)),
      { kind: 'deleted', body: '' },
    ],
    [
      'an edit stays when the original version arrives late',
      (c) => c.server(row('m', 5, { body: 'new', edited_at: at(6) })).server(row('m', 5, { body: 'old' })),
      { body: 'new' },
    ],
    [
      'the later edit wins over the earlier',
      (c) =>
        c
          .server(row('m', 5, { body: 'second', edited_at: at(7) }))
          .server(row('m', 5, { body: 'first', edited_at: at(6) })),
      { body: 'second' },
    ],
    [
      'an edited message can still be deleted',
      (c) =>
        c
          .server(row('m', 5, { body: 'new', edited_at: at(6) }))
          .server(row('m', 5, { kind: 'deleted', body: '', deleted_at: at(7) })),
      { kind: 'deleted', body: '' },
    ],
    [
      'a deletion that the server refused is undone',
      (c) =>
        c
          .server(row('m', 5))
          .device(row('m', 5, { kind: 'deleted', body: '', deleted_at: at(6) }))
          .device(row('m', 5)),
      { kind: 'text', body: 'm', deleted_at: null },
    ],
    [
      'the server version replaces the cached one',
      (c) => c.device(row('m', 5, { kind: 'deleted', body: '', deleted_at: at(6) })).server(row('m', 5)),
      { kind: 'text', body: 'm' },
    ],
    [
      'a decrypted message stays readable while the keys are missing',
      (c) => c.server(row('m', 5, opened)).server(row('m', 5, { body: 'e2e1:{}', meta: { e2e: 1 } })),
      opened,
    ],
    [
      'a backend cannot give a decrypted message another time or kind, nor mark it',
      (c) =>
        c
          .server(row('m', 5, opened))
          .server(row('m', 9, opened))
          .server(row('m', 9, { ...failed, kind: 'image', forwarded: true, kept_by: 'ben' })),
      { ...opened, created_at: at(5), kind: 'text', forwarded: undefined, kept_by: 'ben' },
    ],
    [
      'a backend cannot give a decrypted message another sender, not even with a text of theirs',
      (c) =>
        c
          .server(row('m', 5, opened))
          .server(row('m', 5, { ...failed, sender_id: 'ben', edited_at: at(6) }))
          .server(row('m', 5, { ...opened, body: 'forged', sender_id: 'ben' })),
      { ...opened, sender_id: 'awa' },
    ],
    [
      'an encrypted message of the user gets its time from the server',
      (c) =>
        c.device(message('m', 1, { ...opened, sender_id: 'me' })).server(row('m', 5, { ...opened, sender_id: 'me' })),
      { created_at: at(5) },
    ],
    [
      'a message that has turned out to be its sender’s own is no longer doubted',
      (c) => c.server(row('m', 5, { ...opened, isUnproven: true })).server(row('m', 5, opened)),
      { isUnproven: undefined },
    ],
    [
      'a backend cannot replace an encrypted message by a text of its own',
      (c) => c.server(row('m', 5, opened)).server(row('m', 5, { body: 'forged', meta: { e2e: 1 }, edited_at: at(6) })),
      opened,
    ],
    [
      'an edit that cannot be decrypted does not show the old text',
      (c) =>
        c
          .server(row('m', 5, opened))
          .server(row('m', 5, { body: '', e2e: 'fail', meta: { e2e: 1 }, edited_at: at(6) })),
      { body: '', e2e: 'fail' },
    ],
  ])('%s', (_, act, expected) => {
    const held = act(new Chat()).of('m')!;
    const told = Object.keys(expected).map((key) => [key, held[key as keyof Message]]);
    expect(Object.fromEntries(told)).toEqual(expected);
  });
});

test('A merge without changes returns the same list, and unchanged messages stay the same objects', () => {
  const page = () => [row('b', 2, { meta: { nf: true }, mentions: ['awa'] }), row('a', 1)];
  const chat = new Chat().server(...page());
  const before = chat.list;
  expect(chat.server(...page()).list).toBe(before);
  expect(chat.device(message('a', 1, { pending: true })).list).toBe(before);
  expect(chat.server().list).toBe(before);

  chat.server(row('a', 1, { body: 'new', edited_at: at(3) }));
  expect(chat.list).not.toBe(before);
  expect(chat.of('b')).toBe(before[0]);
  expect(before[1]!.body).toBe('a');
});

test('Each message expires at its own time, also after others were kept or added', () => {
  const sets = { serverKnown: new Set<string>(), fromServer: true };
  const later = (list: Message[], minute: number, ...rows: Message[]) =>
    mergeMessages(list, rows, { ...sets, now: ms(at(minute)) });
  const ids = (list: Message[]) => list.map(({ id }) => id).join(' ');

  let list = later([], 0, row('a', 1, { expires_at: at(10) }), row('b', 2, { expires_at: at(20) }), row('c', 3));
  list = later(list, 5, row('a', 1, { kept_by: 'awa' }));
  expect(firstExpiry(list, ms(at(15)))).toBe(ms(at(20)));
  list = later(list, 15, row('d', 4, { expires_at: at(17) }));
  expect(ids(list)).toBe('d c b a');
  expect(ids(later(list, 18, row('e', 5)))).toBe('e c b a');
  expect(ids(later(list, 30))).toBe('c a');
});

test('Loading backwards stops at the loaded messages or at the start of the chat', () => {
  const page = [row('d', 8), row('c', 6)];
  expect(reaches(page, 2, row('x', 5))).toBe(false);
  expect(reaches(page, 2, row('x', 6))).toBe(true);
  expect(reaches(page, 2, row('d', 1))).toBe(true);
  expect(reaches(page, 2, undefined)).toBe(true);
  expect(reaches(page, 3, row('x', 5))).toBe(true);
  expect(reaches([], 2, row('x', 5))).toBe(true);
});

test('Only sent messages within the loaded time span count as deleted', () => {
  const held = [row('e', 9), message('p', 5, { pending: true }), row('d', 7), row('c', 5), row('b', 3), row('a', 1)];
  const loaded = [row('d', 7), row('b', 3)];
  expect(vanished(held, loaded, false)).toEqual(['c']);
  expect(vanished(held, loaded, true)).toEqual(['c', 'a']);
  expect(vanished(held, [], true)).toEqual(['e', 'd', 'c', 'b', 'a']);
  expect(vanished(held, [], false)).toEqual([]);
});

test('Votes, payments, live locations and view-once openings are loaded only for messages that can have them', () => {
  const list = [
    message('p', 9, { pending: true, kind: 'poll' }),
    row('a', 8, { kind: 'poll' }),
    row('b', 7, { kind: 'event' }),
    row('c', 6, { kind: 'pay' }),
    row('d', 5, { kind: 'location' }),
    row('e', 4, { kind: 'image', view_once: true }),
  ];
  expect(extrasIds(list)).toEqual({
    all: ['a', 'b', 'c', 'd', 'e'],
    polls: ['a', 'b'],
    pay: ['c'],
    live: ['d'],
    once: ['e'],
  });
  const held = [{ message_id: 'a' }, { message_id: 'b' }];
  expect(replaceFor(held, [], [])).toBe(held);
  expect(replaceFor(held, ['a'], [])).toEqual([{ message_id: 'b' }]);
  expect(replaceFor(held, ['a'], [{ message_id: 'c' }])).toEqual([{ message_id: 'b' }, { message_id: 'c' }]);
});
