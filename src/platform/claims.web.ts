import type { Claims } from './types';

const own = new Set<string>();

export const claims: Claims = {
  claim(name) {
    if (own.has(name) || !navigator.locks) return Promise.resolve(true);
    return new Promise((answer, fail) => {
      const hold = (lock: Lock | null) => {
        if (lock) own.add(name);
        answer(lock !== null);
        // The browser takes it back with the page.
        return lock ? new Promise<void>(() => {}) : undefined;
      };
      navigator.locks.request(`ruzuvavi.claim.${name}`, { ifAvailable: true }, hold).catch(fail);
    });
  },
};
