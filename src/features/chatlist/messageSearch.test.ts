import type { SearchHit } from '@/messaging/types';
import { chat } from '../../../tests/support/testRows';
import { excerpt, narrow, sendersOf, withLastWords } from './messageSearch';

const NOW = Date.parse('2026-03-10T12:00:00Z');
const DAY = 86_400_000;

const hit = (sender_id: string, daysAgo: number, more: Partial<SearchHit> = {}): SearchHit => ({
  id: `${sender_id}${daysAgo}`,
  conversation_id: 'c',
  created_at: new Date(NOW - daysAgo * DAY).toISOString(),
  sender_id,
  body: 'Hello',
  sender_name: sender_id,
  chat_title: null,
  is_group: false,
  ...more,
});

test('Search results can be filtered by time and by sender', () => {
  const hits = [hit('ben', 0), hit('eve', 2), hit('ben', 20), hit('ben', 200), hit('ben', 400)];
  const counts = (['today', 'week', 'month', 'year', 'any'] as const).map(
    (one) => narrow(hits, one, 'any', NOW).length,
  );
  expect(counts).toEqual([1, 2, 3, 4, 5]);
  expect(narrow(hits, 'week', 'eve', NOW)).toEqual([hits[1]]);
});

test('The sender filter offers at most eight people, each once, and takes missing names from the chat list', () => {
  const nameless = { sender_name: null, conversation_id: 'Benoît' };
  const hits = [
    hit('me', 0),
    hit('id of Benoît', 0, { ...nameless, conversation_id: 'group' }),
    hit('id of Benoît', 0, nameless),
    hit('eve', 0),
    hit('eve', 1),
    ...Array.from({ length: 9 }, (_, i) => hit(`p${i}`, 0)),
  ];
  const senders = sendersOf(hits, [chat('Benoît')], 'me').map(({ name }) => name);
  expect(senders).toEqual(['Benoît', 'eve', 'p0', 'p1', 'p2', 'p3', 'p4', 'p5']);
});

test('The excerpt of a long message shows the part with the search words', () => {
  const long = `${'Before '.repeat(20)}the Égusi\nrecipe${' after'.repeat(90)}`;
  const [before, words, after] = excerpt(long, 'egusi recipe');
  expect(words).toBe('Égusi recipe');
  expect(before).toMatch(/^…Before .*the $/);
  expect([before.length < 60, after.length]).toEqual([true, 200]);
});

test.each([
  ['Hello', 'x', ['', '', 'Hello']],
  ['Bring *fish* today', 'fish', ['Bring ', 'fish', ' today']],
  ['أين أنت الآن', 'أنت', ['أين ', 'أنت', ' الآن']],
  ['오늘 시장 가요', '시장', ['오늘 ', '시장', ' 가요']],
  ['😀 le cafe\u0301 noir', 'café', ['😀 le ', 'cafe\u0301', ' noir']],
])('In "%s" the search for "%s" highlights exactly the matching letters', (body, query, parts) => {
  expect(excerpt(body, query)).toEqual(parts);
});

test('Last messages shown in the chat list are found once, even if their chat was never opened', () => {
  const chats = [
    chat('Ben', { last_at: new Date(NOW).toISOString() }),
    chat('Eve', { last_id: 'eve2' }),
    chat('Other words', { last_body: 'Bye' }),
    chat('No words', { last_kind: 'system' }),
    chat('Not opened', { last_locked: true }),
  ];
  expect(withLastWords([hit('eve', 2)], chats, 'hello').map(({ id }) => id)).toEqual(['last of Ben', 'eve2']);
});
