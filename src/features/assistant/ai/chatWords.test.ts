import en from '@/i18n/en';
import type { Message } from '@/messaging/types';
import { message } from '../../../../tests/support/testMessages';
import { buildTranscript, canSuggestReply, replyLines } from './chatWords';

const nameOf = (id: string) => ({ ben: 'Ben Ndi Junior', ada: 'You' })[id] ?? '';
const transcript = (...messages: Message[]) => buildTranscript(messages, nameOf, en);
const lines = (inGroup: boolean, ...messages: Message[]) => replyLines(messages, 'ada', nameOf, en, inGroup);
const past = new Date(Date.now() - 1000).toISOString();
const soon = new Date(Date.now() + 60_000).toISOString();

test.each<[kind: Message['kind'], body: string, more: Partial<Message>, sent: string]>([
  ['text', ' *Hello*\n\n_you_ ', {}, 'Hello you'],
  ['text', 'Gone soon', { expires_at: soon }, 'Gone soon'],
  ['image', 'The *drum*', {}, '[Photo] The drum'],
  ['video', '', {}, '[Video]'],
  ['voice', '', {}, '[Voice message]'],
  ['file', '', { meta: { name: 'a.pdf' } }, '[Document: a.pdf]'],
  ['location', '4.05,9.7', {}, '[Location]'],
  ['poll', '{"q":"When?","o":["Now",7,"Later"]}', {}, '[Poll] When?: Now / Later'],
  ['event', '{"title":"Market","at":0}', {}, `[Event] Market (${new Date(0).toLocaleString()})`],
  // Malformed content from other people must not crash the chat.
  ['poll', 'null', {}, ''],
  ['poll', '{"q":"When?","o":5}', {}, ''],
  ['event', '{"title":"Market","at":"9e99"}', {}, ''],
  ['event', '{"title":"Market","at":9e99}', {}, ''],
  ['sticker', '', {}, ''],
  ['contact', '{"name":"Cleo"}', {}, ''],
  ['text', 'Deleted', { deleted_at: past }, ''],
  ['text', 'Seen once', { view_once: true }, ''],
  ['text', 'On its way', { pending: true }, ''],
  ['text', 'Not sent', { failed: true }, ''],
  ['text', 'Expired', { expires_at: past }, ''],
  ['text', 'Locked', { e2e: 'fail' }, ''],
  ['text', 'e2e1:{}', {}, ''],
])('a message of kind "%s" with body %j and %j is sent to the AI as %j', (kind, body, more, sent) => {
  const one = message('1', body, { kind, ...more });
  expect(lines(false, one)).toEqual(sent ? [{ me: false, text: sent }] : []);
  expect(canSuggestReply([one], 'ada', en)).toBe(sent ? '1' : null);
});

test('a transcript lists sender, time and text of each message, oldest first', () => {
  const { text, count } = transcript(
    message('3', 'Yes', { sender_id: 'ada' }),
    message('2', 'When?', { created_at: 'never' }),
    message('1', 'Friday?', { sender_id: 'gone' }),
    message('0', 'Hello'),
  );
  expect(text.replace(/\[01\/03 [^\]]+\] /g, '')).toBe('Ben Ndi Junior: Hello\n?: Friday?\nYou: Yes');
  expect(count).toBe(3);
});

test('transcripts and reply contexts keep to their size limits and never cut an emoji in half', () => {
  const many = (count: number, body: string) => Array.from({ length: count }, (_, i) => message(String(i), body));
  expect(transcript(...many(151, 'Hi')).count).toBe(150);
  const long = transcript(...many(40, `${'x'.repeat(799)}😀`), message('old', 'short'));
  expect(long.text.length).toBeLessThanOrEqual(24_000);
  expect(long.text).not.toMatch(/short|[\ud800-\udbff](?![\udc00-\udfff])/);
  expect(lines(false, ...many(13, 'Hi'))).toHaveLength(12);
  expect(lines(false, ...many(7, 'x'.repeat(700)), message('old', 'short')).map(({ text }) => text.length)).toEqual(
    Array(6).fill(600),
  );
});

test('only groups include first names, and nobody gets suggestions for replies to themselves', () => {
  const chat = [
    message('2', 'Mine', { sender_id: 'ada' }),
    message('1', 'Theirs'),
    message('0', '?', { sender_id: 'x' }),
  ];
  expect(lines(true, ...chat)).toEqual([
    { me: false, name: '?', text: '?' },
    { me: false, name: 'Ben', text: 'Theirs' },
    { me: true, text: 'Mine' },
  ]);
  expect(lines(false, ...chat)[1]).toEqual({ me: false, text: 'Theirs' });
  expect(canSuggestReply(chat, 'ada', en)).toBeNull();
  expect(canSuggestReply([], 'ada', en)).toBeNull();
});
