import { readPref, writePref } from '@/foundation/stores/prefs';
import { emojiTabs, findEmoji, noteEmoji, recentEmoji } from './emojis';

test('the emoji table is complete, without duplicate emoji or names', () => {
  expect(emojiTabs().map(({ items }) => items.length)).toEqual([150, 347, 146, 123, 215, 84, 251, 220, 269]);
  const all = emojiTabs().flatMap(({ items }) => items);
  expect([new Set(all.map(({ emoji }) => emoji)).size, new Set(all.map(({ name }) => name)).size]).toEqual([
    1805, 1805,
  ]);
});

test.each([
  [' HEART ', 28, 'heart suit'],
  ['flag', 200, 'flag pitcairn islands'],
  ["men's", 0, undefined],
])('"%s" finds %p', (words, count, last) => {
  const hits = findEmoji(words);
  expect([hits.length, hits.at(-1)?.name]).toEqual([count, last]);
});

test('recent emoji start with the last pick, have no duplicates, and ignore an invalid stored list', () => {
  writePref('recentEmoji', '{');
  expect(recentEmoji()).toEqual([]);
  const picks = emojiTabs()[0]!
    .items.slice(0, 30)
    .map(({ emoji }) => emoji);
  picks.forEach(noteEmoji);
  noteEmoji(picks[20]!);
  expect(recentEmoji().slice(0, 3)).toEqual([picks[20], picks[29], picks[28]]);
  expect(JSON.parse(readPref('recentEmoji', ''))).toHaveLength(24);
});
