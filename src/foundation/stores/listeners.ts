import { warnOf } from '../errors';

export interface Listeners<Args extends unknown[]> {
  /** Returns the way to stop. */
  add(hear: (...args: Args) => void): () => void;
  /** One that fails harms neither the others nor the caller. */
  tell(...args: Args): void;
}

export function createListeners<Args extends unknown[]>(): Listeners<Args> {
  // Wrapped, so that one function that signs up twice is called twice and stops twice.
  const all = new Set<{ hear: (...args: Args) => void }>();
  return {
    add(hear) {
      const listener = { hear };
      all.add(listener);
      return () => {
        all.delete(listener);
      };
    },
    tell(...args) {
      for (const { hear } of [...all]) {
        try {
          hear(...args);
        } catch (error) {
          warnOf('A listener', error);
        }
      }
    },
  };
}
