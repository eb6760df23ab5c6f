/** The one shape of this app's small stores: a value, and listeners that hear of each change. */
import { useSyncExternalStore } from 'react';
import { createListeners } from './listeners';

export interface Store<T> {
  get(): T;
  /** Takes the new value, or a function that makes it from the old one. The very same value wakes nobody. */
  set(next: T | ((old: T) => T)): void;
  /** Returns the way to stop listening. */
  subscribe(listener: () => void): () => void;
  /** The value inside a component, or what `selector` takes from it; the component redraws only when that changed. */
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
  // React asks more than once per drawing and redraws for ever when a selector that builds an object answers anew.
  const snapshot = selector
    ? () => {
        const value = get();
        if (!last || !Object.is(last.from, value)) last = { from: value, selected: selector(value) };
        return last.selected;
      }
    : get;
  return useSyncExternalStore(subscribe, snapshot, snapshot);
}
