import { type ChannelPost, PAGE } from './channelService';
import { nextReaction, withNewest, withOlder, withReaction } from './feedRules';

/** Posts with higher numbers are newer. */
const post = (number: number): ChannelPost => ({
  id: String(number),
  created_at: new Date(number * 1000).toISOString(),
  body: 'News',
  kind: 'text',
  media_path: null,
  width: null,
  height: null,
  reactions: {},
  my_reaction: null,
});
const range = (newest: number, count: number) => Array.from({ length: count }, (_, i) => post(newest - i));
const idsOf = (posts: readonly ChannelPost[]) => posts.map(({ id }) => Number(id));

test.each([
  ['the first page', undefined, range(100, PAGE), idsOf(range(100, PAGE))],
  ['a few new posts join the loaded ones', range(98, 60), range(100, PAGE), idsOf(range(100, 62))],
  ['more than a page of new posts leaves no hidden gap', range(60, 40), range(100, PAGE), idsOf(range(100, PAGE))],
  [
    'a post deleted in the meantime disappears',
    range(100, 40),
    range(101, PAGE + 1).filter(({ id }) => id !== '90'),
    idsOf(range(101, 41)).filter((id) => id !== 90),
  ],
  ['a page that is not full contains all posts', range(100, 40), range(9, 9), idsOf(range(9, 9))],
])('%s', (_, held, page, shown) => {
  expect(idsOf(withNewest(held, page))).toEqual(shown);
});

test('An older page adds only posts that are not loaded yet', () => {
  expect(idsOf(withOlder(range(100, 30), range(72, 30)))).toEqual(idsOf(range(100, 58)));
});

test.each([
  ['the first one', {}, null, '👍', { '👍': 1 }, '👍'],
  ['another emoji', { '👍': 3, '😂': 1 }, '👍', '😂', { '👍': 2, '😂': 2 }, '😂'],
  ['the same one again', { '👍': 1, '😂': 1 }, '👍', '👍', { '😂': 1 }, null],
  ['another emoji before the old one was counted', {}, '👍', '😂', { '😂': 1 }, '😂'],
])('A reaction: %s', (_, reactions, mine, emoji, counts, next) => {
  const before = { ...post(1), reactions, my_reaction: mine };
  expect(withReaction(before, nextReaction(before, emoji))).toMatchObject({ reactions: counts, my_reaction: next });
});
