import { act, render } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { usePagedList } from './usePagedList';

let screen: ReturnType<typeof usePagedList<{ id: string }>>;
let shops = ['a', 'b', 'c', 'd', 'e'];
let isOnline = true;
let renders = 0;
const ask = async (known: readonly unknown[]) => {
  if (!isOnline) throw new Error('offline');
  return shops.slice(known.length, known.length + 2).map((id) => ({ id }));
};
const app = inMemoryContext({
  index: () => {
    renders += 1;
    screen = usePagedList(ask, 2);
    return null;
  },
});
const ids = () => screen.rows?.map(({ id }) => id).join('');

test('A long list loads to its end, says when that fails, and keeps its length when it loads again', async () => {
  await act(async () => void render(<ExpoRoot context={app} location="/" />));
  expect(ids()).toBe('ab');

  isOnline = false;
  await act(async () => void screen.loadMore());
  expect([ids(), screen.moreFailed]).toEqual(['ab', true]);
  isOnline = true;
  // A new row moves the others, so that the next page begins with a known one.
  shops = ['n', ...shops];
  await act(async () => void screen.loadMore());
  expect([ids(), screen.moreFailed]).toEqual(['abc', false]);
  await act(async () => void screen.load());
  expect(ids()).toBe('nabc');
  for (let i = 0; i < 3; i += 1) await act(async () => void screen.loadMore());
  expect(ids()).toBe('nabcde');

  // Scroll events at the end repeat this.
  const before = renders;
  await act(async () => void screen.loadMore());
  expect(renders).toBe(before);

  act(() => screen.remove('n'));
  expect(ids()).toBe('abcde');
});
