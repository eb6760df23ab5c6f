/** The common shape of the app's small stores: a value, and listeners that run on each change. */
import { useSyncExternalStore } from 'react';
import { createListeners } from './listeners';

export interface Store<T> {
  get(): T;
  /** Takes the new value, or a function that computes it from the old one. An identical value notifies nobody. */
  set(next: T | ((old: T) => T)): void;
  /** Returns a function that unsubscribes. */
  subscribe(listener: () => void): () => void;
  /** For components: gives the value, or the part that `selector` picks. Rerenders only when that part changes. */
  use(): T;
  use<S>(selector: (value: T) => S): S;
}

export function createStore<T>(initial: T): Store<T> {
  let value = initial;
  const { add: subscribe, emit } = createListeners<[]>();

  const get = () => value;

  const set: Store<T>['set'] = (next) => {
    const made = typeof next === 'function' ? (next as (old: T) => T)(value) : next;
    if (Object.is(made, value)) return;
    value = made;
    emit();
  };

  return { get, set, subscribe, use: useStoreValue.bind(null, subscribe, get) as Store<T>['use'] };
}

function useStoreValue(
  subscribe: Store<unknown>['subscribe'],
  get: () => unknown,
  selector?: (value: unknown) => unknown,
) {
  let last: { from: unknown; selected: unknown } | undefined;
  // React calls this several times per render. A selector that builds a new object each time would rerender forever.
  const snapshot = selector
    ? () => {
        const value = get();
        if (!last || !Object.is(last.from, value)) last = { from: value, selected: selector(value) };
        return last.selected;
      }
    : get;
  return useSyncExternalStore(subscribe, snapshot, snapshot);
}
