import { chat as testChat } from '../../../tests/support/testRows';
import { ms } from '../mergeMessages';
import type { ChatListRow, MemberRow, Message } from '../types';
import {
  applyChangedMessage,
  applyMyMember,
  applyNewMessage,
  applyOtherMember,
  dropExpired,
  nextExpiry,
  type RowsChange,
  sortChats,
  waitingForTicks,
  withPending,
} from './chatRows';

const at = (minute: number) => `2025-03-01T10:${String(minute).padStart(2, '0')}:00+00:00`;

/** A chat with Awa, whose last message is from her, in minute 10. */
const chat = (id: string, more: Partial<ChatListRow> = {}): ChatListRow =>
  testChat(id, {
    other_id: 'awa',
    other_name: 'Awa',
    last_id: `${id}-last`,
    last_body: 'hello',
    last_sender: 'awa',
    last_sender_name: 'Awa',
    last_at: at(10),
    ...more,
  });
const group = (id: string, more: Partial<ChatListRow> = {}) =>
  chat(id, {
    kind: 'group',
    is_group: true,
    title: 'Family',
    other_id: null,
    other_name: null,
    member_count: 4,
    ...more,
  });
/** A chat whose last message is my own. */
const mine = { last_sender: 'me', last_sender_name: 'Me' };

const message = (conv: string, minute: number, more: Partial<Message> = {}): Message => ({
  id: `${conv}-new`,
  conversation_id: conv,
  sender_id: 'awa',
  body: 'e2e1:…',
  kind: 'text',
  created_at: at(minute),
  ...more,
});

const ids = (rows: readonly ChatListRow[]) => rows.map((row) => row.conversation_id).join(' ');
const context: Parameters<typeof applyNewMessage>[3] = { myId: 'me', reading: null, senderName: 'Awa' };

test('Pinned chats come first, then those with unsent messages, then the newest', () => {
  const rows = [
    chat('old', { last_at: at(1) }),
    chat('empty', { last_at: null }),
    chat('new', { last_at: at(9) }),
    chat('failed', { last_at: at(2), pending: 'failed' }),
    chat('pinned', { pinned_at: at(1), last_at: at(1) }),
    chat('pinned later', { pinned_at: at(2), last_at: null }),
  ];
  expect(ids(sortChats(rows))).toBe('pinned later pinned failed new old empty');
});

describe('A new message', () => {
  const rows = [chat('b', { unread: 1 }), chat('a', { unread: 2, marked_unread: true, mentioned: true })];
  const group4 = [group('a')];

  test.each<
    [string, ChatListRow[], Message, Partial<typeof context> | { reading: string }, Partial<ChatListRow>, boolean]
  >([
    [
      'moves its chat up and increases the unread count',
      rows,
      message('a', 11),
      {},
      { last_body: 'hi', last_at: at(11), unread: 3 },
      false,
    ],
    [
      'that mentions me marks the chat',
      group4,
      message('a', 11, { mentions: ['me'] }),
      {},
      { mentioned: true, unread: 1 },
      false,
    ],
    [
      'in the chat on screen counts as read',
      [chat('a')],
      message('a', 11, { mentions: ['me'] }),
      { reading: 'a' },
      { unread: 0, mentioned: false },
      false,
    ],
    [
      'of my own, written in the chat on screen, marks it read',
      rows,
      message('a', 11, { sender_id: 'me' }),
      { reading: 'a', sentHere: true },
      { unread: 0, mentioned: false, marked_unread: false, last_sender_name: 'Awa' },
      false,
    ],
    [
      'of my own, from another device or scheduled, reloads the counts',
      rows,
      message('a', 11, { sender_id: 'me' }),
      {},
      { unread: 2, mentioned: true, marked_unread: true },
      true,
    ],
    [
      'of my own that was delayed offline keeps the counts',
      rows,
      message('a', 11, { sender_id: 'me' }),
      { sentHere: true },
      { unread: 2, mentioned: true, marked_unread: true },
      false,
    ],
    [
      'that my shop sends automatically keeps the counts',
      rows,
      message('a', 11, { sender_id: 'me', meta: { auto: true } }),
      {},
      { unread: 2, mentioned: true, marked_unread: true },
      false,
    ],
    [
      'about my own call keeps the counts',
      rows,
      message('a', 11, { sender_id: 'me', kind: 'call' }),
      {},
      { unread: 2, last_kind: 'call' },
      false,
    ],
    [
      'about the group reloads the list',
      group4,
      message('a', 11, { kind: 'system' }),
      {},
      { unread: 0, last_kind: 'system' },
      true,
    ],
    [
      'from a group member whose name is unknown reloads the list',
      group4,
      message('a', 11),
      { senderName: undefined },
      { unread: 1, last_sender_name: null },
      true,
    ],
  ])('%s', (_, before, added, more, expected, refresh) => {
    const after = applyNewMessage(before, added, { body: 'hi' }, { ...context, ...more });
    expect(after.rows[0]).toMatchObject({ conversation_id: 'a', last_id: 'a-new', ...expected });
    expect(after.refresh).toBe(refresh);
  });

  test('that cannot be decrypted shows as locked, until the next readable one', () => {
    const locked = applyNewMessage(rows, message('a', 11), { body: '', locked: true }, context).rows;
    expect(locked[0]).toMatchObject({ last_body: '', last_locked: true });
    const next = applyNewMessage(locked, message('a', 12, { id: 'x' }), { body: 'hi', round: true }, context).rows;
    expect(next[0]).toMatchObject({ last_body: 'hi', last_round: true });
    expect(next[0]).not.toHaveProperty('last_locked');
  });
});

/** [event, change, whether the list must be reloaded] */
test.each<[string, (rows: ChatListRow[]) => RowsChange, boolean]>([
  [
    'a message of a chat that is not in the list',
    (rows) => applyNewMessage(rows, message('x', 11), { body: '' }, context),
    true,
  ],
  [
    'the last message once more',
    (rows) => applyNewMessage(rows, message('a', 11, { id: 'a-last' }), { body: '' }, context),
    false,
  ],
  ['a message older than the last', (rows) => applyNewMessage(rows, message('a', 9), { body: '' }, context), false],
  ['an edit of an older message', (rows) => applyChangedMessage(rows, message('a', 9), { body: 'new' }), false],
  [
    'a change that gives the last message another sender',
    (rows) => applyChangedMessage(rows, message('a', 10, { id: 'a-last', sender_id: 'eve' }), { body: 'new' }),
    false,
  ],
  [
    'an edit that says the same',
    (rows) => applyChangedMessage(rows, message('a', 10, { id: 'a-last' }), { body: 'hello' }),
    false,
  ],
  [
    'a chat of mine that came back',
    (rows) => applyMyMember(rows, { conversation_id: 'x', user_id: 'me', hidden: false }),
    true,
  ],
  [
    'a chat that I deleted elsewhere',
    (rows) => applyMyMember(rows, { conversation_id: 'a', user_id: 'me', hidden: true }),
    true,
  ],
  [
    'a chat that I cleared elsewhere',
    (rows) => applyMyMember(rows, { conversation_id: 'a', user_id: 'me', cleared_at: at(10) }),
    true,
  ],
  [
    'settings that are as they were',
    (rows) => applyMyMember(rows, { conversation_id: 'a', user_id: 'me', archived: false, pinned_at: null }),
    false,
  ],
  [
    'somebody reading what was not mine',
    (rows) => applyOtherMember(rows, { conversation_id: 'a', user_id: 'awa', last_read_at: at(11) }, 'me', new Map()),
    false,
  ],
  ['nothing waiting to be sent', (rows) => ({ rows: withPending(rows, new Map(), 'me'), refresh: false }), false],
])('%s returns the same rows', (_, act, refresh) => {
  const rows = [chat('a'), chat('b')];
  const after = act(rows);
  expect(after.rows).toBe(rows);
  expect(after.refresh).toBe(refresh);
});

test('Deleting the last message reloads the list only if the chat has unread messages', () => {
  const gone = message('a', 10, { id: 'a-last', kind: 'deleted' });
  expect(applyChangedMessage([chat('a', { unread: 2 })], gone, { body: '' })).toMatchObject({
    refresh: true,
    rows: [{ last_kind: 'deleted', last_body: '' }],
  });
  expect(applyChangedMessage([chat('a')], gone, { body: '' }).refresh).toBe(false);
});

test('Changes from my other devices show here', () => {
  const rows = [chat('a', { unread: 3, mentioned: true }), chat('b', { last_at: at(5), muted_until: at(50) })];
  const change = (fields: Partial<MemberRow>, conv = 'a') =>
    applyMyMember(rows, { conversation_id: conv, user_id: 'me', ...fields });
  expect(change({ last_read_at: at(10) })).toMatchObject({
    refresh: false,
    rows: [{ unread: 0, mentioned: false }, {}],
  });
  expect(change({ last_read_at: at(9) })).toMatchObject({ refresh: true, rows: [{ unread: 3 }, {}] });
  const pinned = change({ pinned_at: at(1), muted_until: null, archived: true }, 'b').rows;
  expect(pinned[0]).toMatchObject({ conversation_id: 'b', pinned_at: at(1), muted_until: null, archived: true });
});

describe('The ticks of my last message', () => {
  const tick = (read: number, delivered: number) => ({ read: read && ms(at(read)), delivered: ms(at(delivered)) });

  test.each<[string, Partial<ChatListRow>, Partial<MemberRow>, Partial<ChatListRow>]>([
    ['it arrived', {}, { last_delivered_at: at(11) }, { other_last_delivered_at: at(11) }],
    ['it was read', { other_last_read_at: at(5) }, { last_read_at: at(11) }, { other_last_read_at: at(11) }],
    ['they never go back', { other_last_read_at: at(12) }, { last_read_at: at(11) }, { other_last_read_at: at(12) }],
    ['no read time while read receipts may be off', {}, { last_read_at: at(11) }, { other_last_read_at: null }],
  ])('with one person: %s', (_, row, member, expected) => {
    const rows = [chat('a', { ...mine, ...row })];
    const after = applyOtherMember(rows, { conversation_id: 'a', user_id: 'awa', ...member }, 'me', new Map());
    expect(after).toMatchObject({ refresh: false, rows: [expected] });
  });

  const delivered = (minute: number) => new Date(ms(at(minute))).toISOString();
  test.each<[string, ReturnType<typeof tick>[], string | null, boolean]>([
    ['delivered when the slowest member has it', [tick(0, 12), tick(13, 11), tick(0, 14)], delivered(12), false],
    [
      'read by all, so that the server must give the time',
      [tick(12, 12), tick(13, 13), tick(11, 11)],
      delivered(11),
      true,
    ],
    ['one member is not known yet', [tick(12, 12), tick(13, 13)], null, true],
  ])('in a group: %s', (_, ticks, time, refresh) => {
    const rows = [group('a', mine)];
    const member = { conversation_id: 'a', user_id: 'awa', last_read_at: at(12) };
    const after = applyOtherMember(rows, member, 'me', new Map(ticks.map((value, i) => [`user${i}`, value])));
    expect(after).toMatchObject({ refresh, rows: [{ other_last_delivered_at: time, other_last_read_at: null }] });
  });

  test('are watched while they may still change, in the 100 newest chats', () => {
    const waits = (row: Partial<ChatListRow>) => waitingForTicks([chat('a', { ...mine, ...row })], 'me').length === 1;
    expect(waits({})).toBe(true);
    expect(waits({ last_sender: 'awa' })).toBe(false);
    expect(waits({ last_kind: 'call' })).toBe(false);
    expect(waits({ other_last_delivered_at: at(10) })).toBe(false);
    expect(waits({ other_last_delivered_at: at(10), is_group: true })).toBe(true);
    expect(waits({ other_last_delivered_at: at(10), other_last_read_at: at(9) })).toBe(true);
    expect(waits({ other_last_delivered_at: at(10), other_last_read_at: at(10) })).toBe(false);

    const name = (i: number) => `chat${String(i).padStart(3, '0')}`;
    const many = Array.from({ length: 150 }, (_, i) =>
      chat(name(i), { ...mine, last_at: new Date(Date.UTC(2025, 0, 1) + i * 60_000).toISOString() }),
    );
    expect(waitingForTicks(many, 'me')).toEqual(Array.from({ length: 100 }, (_, i) => name(50 + i)));
  });
});

test('An unsent message shows as the last one of its chat, above all unpinned chats', () => {
  const old = chat('old', { last_at: at(1), last_locked: true, other_last_read_at: at(2) });
  const rows = [chat('pinned', { pinned_at: at(1) }), chat('new'), old];
  const unsent = message('old', 0, { sender_id: 'me', body: 'wait', pending: true, meta: { round: true } });
  const shown = withPending(rows, new Map([['old', unsent]]), 'me');
  expect(ids(shown)).toBe('pinned old new');
  expect(shown[1]).toMatchObject({
    last_body: 'wait',
    last_sender: 'me',
    last_at: at(1),
    last_round: true,
    pending: 'sending',
  });
  expect(shown[1]).not.toHaveProperty('last_locked');

  const sent = withPending(rows, new Map([['old', { ...unsent, pending: false }]]), 'me');
  expect(ids(sent)).toBe('pinned new old');
  expect(sent[2]).not.toHaveProperty('pending');
  expect(sent[2]).toHaveProperty('other_last_read_at', null);
});

test('A last message disappears from the list at its time, and the backend is asked for the one before it', () => {
  const rows = [chat('a', { last_expires_at: at(20) }), chat('b', { last_expires_at: at(30) }), chat('c')];
  expect(nextExpiry(rows)).toBe(Date.parse(at(20)));
  expect(dropExpired(rows, Date.parse(at(19)))).toEqual({ rows, refresh: false });
  const { rows: left, refresh } = dropExpired(rows, Date.parse(at(20)));
  expect([refresh, left.map(({ last_body }) => last_body)]).toEqual([true, ['', 'hello', 'hello']]);
  expect(left[0]).toMatchObject({ last_id: null, last_at: at(10) });
  // Keeping the message in the chat ends its expiry.
  const kept = applyChangedMessage(rows, message('a', 10, { id: 'a-last', expires_at: null }), { body: 'hello' });
  expect(nextExpiry(kept.rows)).toBe(Date.parse(at(30)));
});
