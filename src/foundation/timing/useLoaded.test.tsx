import { act, render } from '@testing-library/react';
import { ExpoRoot } from 'expo-router/build/ExpoRoot';
import { inMemoryContext } from 'expo-router/build/testing-library/context-stubs';
import { type Loaded, useLoaded } from './useLoaded';

let screen: Loaded<string[]>;
const answers: { resolve: (people: string[]) => void; reject: (error: Error) => void }[] = [];
const ask = () => new Promise<string[]>((resolve, reject) => void answers.push({ resolve, reject }));
const app = inMemoryContext({
  index: () => {
    screen = useLoaded(ask);
    return null;
  },
});

test('A response shows at once, but undoes neither a later change by the user nor a newer response', async () => {
  render(<ExpoRoot context={app} location="/" />);
  expect([screen.value, screen.failed]).toEqual([undefined, false]);
  await act(async () => answers[0]!.reject(new Error('offline')));
  expect([screen.value, screen.failed]).toEqual([undefined, true]);

  await act(async () => void screen.load());
  await act(async () => void screen.load());
  await act(async () => answers[2]!.resolve(['awa', 'bih']));
  await act(async () => answers[1]!.resolve(['awa']));
  expect([screen.value, screen.failed]).toEqual([['awa', 'bih'], false]);

  await act(async () => void screen.load());
  act(() => screen.change((people) => people?.filter((name) => name !== 'awa')));
  await act(async () => answers[3]!.resolve(['awa', 'bih']));
  expect(screen.value).toEqual(['bih']);
  await act(async () => answers[4]!.resolve(['bih', 'che']));
  expect(screen.value).toEqual(['bih', 'che']);

  // The first load belongs to an action of the user, which ends with it.
  await act(async () => void screen.load());
  await act(async () => void screen.load());
  await act(async () => answers[5]!.resolve(['bih']));
  expect(screen.value).toEqual(['bih']);
});

test('a request that the network lost is sent once more, and the failure stays until the answer', async () => {
  jest.useFakeTimers();
  answers.length = 0;
  render(<ExpoRoot context={app} location="/" />);
  const lose = (at: number) => act(async () => answers[at]!.reject(new TypeError('Failed to fetch')));
  const wait = () => act(async () => void jest.advanceTimersByTime(60_000));
  await lose(0);
  await wait();
  expect([screen.failed, answers.length]).toEqual([true, 2]);
  await lose(1);
  await wait();
  expect([screen.failed, answers.length]).toEqual([true, 2]);

  await act(async () => void screen.load());
  await lose(2);
  await wait();
  await act(async () => answers[3]!.resolve(['awa']));
  expect([screen.value, screen.failed]).toEqual([['awa'], false]);
});
