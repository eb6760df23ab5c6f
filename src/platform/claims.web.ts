import type { Claims } from './types';

const own = new Set<string>();

/** Each page holds a lock of its own as long as it lives; the others wait for it. */
const PAGE = 'ruzuvavi.page.';
/** What a page wrote last may reach the others after its locks. */
const SETTLING_MS = 500;
const endListeners = new Set<() => void>();

function waitForEnd(page: string): void {
  const ended = () =>
    void setTimeout(() => {
      for (const listener of endListeners) listener();
    }, SETTLING_MS);
  navigator.locks.request(page, ended).catch(() => {});
}

async function watchOthers(): Promise<void> {
  const page = PAGE + crypto.randomUUID();
  const pages = new BroadcastChannel('ruzuvavi.pages');
  pages.onmessage = ({ data }: MessageEvent<string>) => waitForEnd(data);
  const hold = () => {
    pages.postMessage(page);
    return new Promise<void>(() => {});
  };
  navigator.locks.request(page, hold).catch(() => {});
  const { held = [] } = await navigator.locks.query();
  for (const { name } of held) if (name?.startsWith(PAGE) && name !== page) waitForEnd(name);
}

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
  onOtherEnded(listener) {
    if (!endListeners.size && navigator.locks) watchOthers().catch(() => {});
    endListeners.add(listener);
  },
};
