import type { Message } from '@/messaging/types';
import { createRowGrouper } from './rowGroups';

const list = (...ids: (string | number)[]) => ids.map((id) => ({ id: String(id) }) as Message);
const down = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, i) => from - i);

test('rows stay in their group, whatever is added around them', () => {
  const groupsOf = createRowGrouper();
  const keyOf = new Map<string, number>();
  const take = (messages: Message[]) => {
    const groups = groupsOf(messages);
    // The groups contain every row once and in order, and their keys are unique.
    expect(groups.flatMap(({ from, to }) => messages.slice(from, to))).toEqual(messages);
    expect(new Set(groups.map(({ key }) => key)).size).toBe(groups.length);
    const moved: string[] = [];
    for (const { key, from, to } of groups) {
      for (const { id } of messages.slice(from, to)) {
        if (keyOf.has(id) && keyOf.get(id) !== key) moved.push(id);
        keyOf.set(id, key);
      }
    }
    return { moved, largest: Math.max(...groups.map(({ from, to }) => to - from)) };
  };
  const calm = { moved: [], largest: 8 };
  expect(take(list(...down(150, 101)))).toEqual(calm);
  expect(take(list(...down(150, 51)))).toEqual(calm);
  expect(take(list(...down(180, 51)))).toEqual(calm);
  expect(take(list(...down(181, 1)))).toEqual(calm);
  expect(take(list(...down(181, 121), 'late', ...down(120, 1)))).toEqual({ moved: [], largest: 9 });
  expect(take(list(...down(181, 130), ...down(128, 1))).moved).toEqual([]);
  // The time of this message was corrected, so it joins the group at its new place. No other row moves.
  expect(take(list(...down(181, 151), 20, ...down(150, 21), ...down(19, 1))).moved).toEqual(['20']);
});
