import { act, render } from '@testing-library/react';
import { createStore } from './store';

const store = createStore({ name: 'Awa', count: 1 });
const drawn: string[] = [];

function Name() {
  const name = store.use((value) => value.name);
  drawn.push(name);
  return null;
}

/** Selects a new object on every call, which must not cause endless rerenders. */
const Twice = () => store.use((value) => ({ twice: value.count * 2 })).twice;

test('A component rerenders only when the value that it selects from the store changes', () => {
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

test('Setting the same value notifies nobody, and a failing listener does not stop the others', () => {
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
