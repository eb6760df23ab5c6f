import { act, render } from '@testing-library/react';
import { createStore } from './store';

const store = createStore({ name: 'Awa', count: 1 });
const drawn: string[] = [];

function Name() {
  const name = store.use((value) => value.name);
  drawn.push(name);
  return null;
}

/** Takes a new object at every call, which must not redraw for ever. */
const Twice = () => store.use((value) => ({ twice: value.count * 2 })).twice;

test('A component redraws only when what it takes from the store changed', () => {
  const page = render(
    <>
      <Name />
      <Twice />
    </>,
  );
  act(() => store.set((old) => ({ ...old, count: 4 })));
  expect(page.container.textContent).toBe('8');
  expect(drawn).toEqual(['Awa']);
  act(() => store.set((old) => ({ ...old, name: 'Ngo' })));
  expect(drawn).toEqual(['Awa', 'Ngo']);
});

test('The same value wakes nobody, and one failing listener keeps the news from no other', () => {
  jest.spyOn(console, 'warn').mockImplementation();
  const store = createStore(1);
  const heard: number[] = [];
  store.subscribe(() => {
    throw new Error('broken');
  });
  const stop = store.subscribe(() => heard.push(store.get()));
  store.set(1);
  store.set(2);
  stop();
  store.set(3);
  expect(heard).toEqual([2]);
});
