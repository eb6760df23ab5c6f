import type { Message } from '@/messaging/types';
import { rowIndexOf, rowsOf } from './albums';

const KINDS: Record<string, Partial<Message>> = {
  p: { kind: 'image' },
  v: { kind: 'video' },
  /** A photo from another person. */
  e: { kind: 'image', sender_id: 'ben' },
  o: { kind: 'image', view_once: true },
  t: { kind: 'text' },
};

/** One letter for each message, oldest first. All messages name the same album. */
const chat = (letters: string) =>
  Array.from(
    letters,
    (letter, i) => ({ id: String(i), sender_id: 'awa', meta: { album: 'a' }, ...KINDS[letter] }) as Message,
  ).reverse();

test.each([
  ['four photos and videos are one row', 'tpvppt', '0 1234 5'],
  ['three stay single', 'ppp', '0 1 2'],
  ['a message from another person splits them', 'ppepp', '0 1 2 3 4'],
  ['two people have an album each', 'ppppeeee', '0123 4567'],
  ['view-once photos are never tiles', 'oooo', '0 1 2 3'],
  ['texts are never tiles', 'tttt', '0 1 2 3'],
])('%s', (_, letters, expected) => {
  const { rows, albums } = rowsOf(chat(letters));
  const shown = rows.map((row) => (albums.get(row.id) ?? [row]).map(({ id }) => id).join(''));
  expect(shown.reverse().join(' ')).toBe(expected);
});

test('an album stays the same row while it grows, and a jump to any of its photos finds that row', () => {
  expect(['pppp', 'ppppp'].map((letters) => rowsOf(chat(letters)).rows[0]!.id)).toEqual(['0', '0']);
  expect(['5', '4', '2', '0', 'gone'].map((id) => rowIndexOf(chat('tppppt'), id))).toEqual([0, 1, 1, 2, -1]);
});
