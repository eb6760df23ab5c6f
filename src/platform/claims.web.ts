import type { Claims } from './types';

const own = new Set<string>();

/** Each page holds its own lock until it closes. The other pages wait for that lock, to notice the end. */
const PAGE = 'ruzuvavi.page.';
/** The last writes of a closed page may reach other pages later than the release of its locks. */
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
  isAlone: false,
  claim(name, patience = 0) {
    if (own.has(name) || !navigator.locks) return Promise.resolve(true);
    const options = patience ? { signal: AbortSignal.timeout(patience) } : { ifAvailable: true };
    return new Promise((answer, fail) => {
      const hold = (lock: Lock | null) => {
        if (lock) own.add(name);
        answer(lock !== null);
        // This promise never settles: the browser releases the lock when the page closes.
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
