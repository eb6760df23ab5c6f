import type { TabMemory } from './types';

/** Browsers may block sessionStorage, for example in a frame or with cookies off. */
function attempt<T>(work: () => T): T | null {
  try {
    return work();
  } catch {
    return null;
  }
}

export const tabMemory: TabMemory = {
  read: (name) => attempt(() => sessionStorage.getItem(name)),
  write: (name, text) =>
    void attempt(() => (text === null ? sessionStorage.removeItem(name) : sessionStorage.setItem(name, text))),
};
