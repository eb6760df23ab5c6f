import { act, renderHook } from '@testing-library/react';
import { setActiveUid } from '@/foundation/stores/account';
import { onPrefsRestored, writePref } from '@/foundation/stores/prefs';
import { createList, deleteList, FAVOURITES, inList, renameList, toggleInList, useChatLists } from './chatLists';

let shown: { current: ReturnType<typeof useChatLists> };
const change = (work: () => void) => act(async () => work());
const names = () => shown.current.map(({ id, name }) => (id === FAVOURITES ? '♥' : name));

beforeEach(async () => {
  shown = renderHook(useChatLists).result;
  await change(() => setActiveUid('awa'));
});
afterEach(() => change(() => setActiveUid(null)));

test('Lists can be created, renamed, filled and deleted, but the favourites always stay', async () => {
  await change(() => ['1', '2', '3', '4', ` ${'5'.repeat(40)}`].forEach(createList));
  expect(names()).toEqual(['♥', '1', '2', '3', '4', '5'.repeat(30)]);
  const ids = shown.current.map(({ id }) => id);
  expect(new Set(ids).size).toBe(6);

  await change(() => {
    renameList(ids[1]!, ' Work ');
    deleteList(ids[2]!);
    deleteList(FAVOURITES);
    for (const conv of ['a', 'b', 'a', 'a']) toggleInList(FAVOURITES, conv);
  });
  expect(names().slice(0, 3)).toEqual(['♥', 'Work', '3']);
  expect(shown.current[0]!.convs).toEqual(['b', 'a']);
  expect([inList(FAVOURITES, 'a'), inList(ids[1]!, 'a'), inList('gone', 'a')]).toEqual([true, false, false]);
});

test('Each account has its own lists', async () => {
  await change(() => setActiveUid('eve'));
  await change(() => createList('Family'));
  await change(() => setActiveUid('ben'));
  expect(names()).toEqual(['♥']);
  await change(() => setActiveUid('eve'));
  expect(names()).toEqual(['♥', 'Family']);
});

test.each([
  ['not JSON', ['♥']],
  ['{}', ['♥']],
  ['[{"id":"l1","name":"Work","convs":[]},null]', ['♥', 'Work']],
  ['[{"id":"l1","name":"Work","convs":[]},{"id":"fav","name":"","convs":["a"]}]', ['Work', '♥']],
])('With %s in storage the lists are %j', async (stored, expected) => {
  await change(() => {
    writePref('chatLists', stored);
    onPrefsRestored.run();
  });
  expect(names()).toEqual(expected);
});
