import { logFailure } from '../errors';

export interface Listeners<Args extends unknown[]> {
  /** Returns the way to stop. */
  add(listener: (...args: Args) => void): () => void;
  /** One that fails harms neither the others nor the caller. */
  emit(...args: Args): void;
}

export function createListeners<Args extends unknown[]>(): Listeners<Args> {
  // Wrapped, so that one function that is added twice is called twice and stops twice.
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
