import { logFailure } from '../errors';

export interface Listeners<Args extends unknown[]> {
  /** Returns a function that removes the listener. */
  add(listener: (...args: Args) => void): () => void;
  /** A listener that throws affects neither the others nor the caller. */
  emit(...args: Args): void;
}

export function createListeners<Args extends unknown[]>(): Listeners<Args> {
  // A wrapper per call, so that a function that is added twice is called twice and removed separately.
  const all = new Set<{ listener: (...args: Args) => void }>();
  return {
    add(listener) {
      const entry = { listener };
      all.add(entry);
      return () => {
        all.delete(entry);
      };
    },
    emit(...args) {
      for (const { listener } of [...all]) {
        try {
          listener(...args);
        } catch (error) {
          logFailure('A listener', error);
        }
      }
    },
  };
}
