/**
 * Lists of named steps through which a lower layer calls upper ones without importing them: sign-out lets each area
 * clear its own, a restore lets each store read again.
 */
import { logFailure, withTimeout } from '../errors';

interface HookList<Args extends unknown[]> {
  /** A name that is there already gets the new step in its old place. `limit`: at most so many ms are waited for it. */
  add(name: string, step: (...args: Args) => unknown, limit?: number): () => void;
  /**
   * Runs the steps one after the other, each guarded by itself. Steps that wait for nothing have run when this returns,
   * up to the first one that waits. Gives the names of the steps that failed.
   */
  run(...args: Args): Promise<string[]>;
}

/** Steps named in `order` run first and in that order, whatever was loaded first; the others follow as they were added. */
export function createHookList<Args extends unknown[] = []>(order: readonly string[] = []): HookList<Args> {
  const steps = new Map<string, { step: (...args: Args) => unknown; limit?: number }>();
  const place = (name: string) => {
    const at = order.indexOf(name);
    return at < 0 ? order.length : at;
  };

  return {
    add(name, step, limit) {
      const entry = { step, limit };
      steps.set(name, entry);
      return () => {
        if (steps.get(name) === entry) steps.delete(name);
      };
    },

    async run(...args) {
      const failed: string[] = [];
      for (const [name, { step, limit }] of [...steps].sort(([a], [b]) => place(a) - place(b))) {
        try {
          const result = step(...args);
          if (isPromise(result)) await (limit === undefined ? result : withTimeout(result, limit));
        } catch (error) {
          failed.push(name);
          logFailure(`Step "${name}"`, error);
        }
      }
      return failed;
    },
  };
}

const isPromise = (value: unknown): value is PromiseLike<unknown> =>
  typeof (value as PromiseLike<unknown> | undefined)?.then === 'function';
