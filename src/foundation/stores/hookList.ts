/**
 * Lists of named steps through which a lower layer calls upper ones without importing them. At sign-out, for example,
 * each area clears its own data.
 */
import { logFailure, withTimeout } from '../errors';

interface HookList<Args extends unknown[]> {
  /** Replaces a step of the same name, in the same place. `limit`: the step's timeout in ms. */
  add(name: string, step: (...args: Args) => unknown, limit?: number): () => void;
  /**
   * Runs the steps in sequence; a failed step does not stop the others. All steps before the first asynchronous one
   * have run when this returns. Resolves to the names of the failed steps.
   */
  run(...args: Args): Promise<string[]>;
}

/** Steps named in `order` run first, in that order. The others follow in the order in which they were added. */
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
