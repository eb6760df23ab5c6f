import type { Claims } from './types';

const own = new Set<string>();

export const claims: Claims = {
  claim(name, patience = 0) {
    if (own.has(name) || !navigator.locks) return Promise.resolve(true);
    const options = patience ? { signal: AbortSignal.timeout(patience) } : { ifAvailable: true };
    return new Promise((answer, fail) => {
      const hold = (lock: Lock | null) => {
        if (lock) own.add(name);
        answer(lock !== null);
        // The browser takes it back with the page.
        return lock ? new Promise<void>(() => {}) : undefined;
      };
      navigator.locks
        .request(`ruzuvavi.claim.${name}`, options, hold)
        .catch((error) => (options.signal?.aborted ? answer(false) : fail(error)));
    });
  },
};
