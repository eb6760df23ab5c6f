/** Media on their way to this device, by where they are stored: how far each is, and the way to break it off. */
import { createStore } from '@/foundation/stores/store';

interface Download {
  /** 0 to 1, in whole hundredths, so that a ring is not drawn anew for every packet. */
  done: number;
  end: AbortController;
}

const running = createStore<ReadonlyMap<string, Download>>(new Map());

/** Undefined while the file is not on its way. */
export const useDownloadProgress = (path?: string | null): number | undefined =>
  running.use((all) => (path ? all.get(path)?.done : undefined));

/** Whoever waits for the file gets an `AbortError`. */
export const cancelDownload = (path: string): void => running.get().get(path)?.end.abort();

export const isCancelled = (error: unknown): boolean => (error as Error | null)?.name === 'AbortError';

function change(path: string, download: Download | null): void {
  running.set((all) => {
    const next = new Map(all);
    if (download) next.set(path, download);
    else next.delete(path);
    return next;
  });
}

/** Runs one download, known by its path as long as it takes. */
export async function asDownload<T>(
  path: string,
  work: (signal: AbortSignal, onProgress: (done: number) => void) => Promise<T>,
): Promise<T> {
  const end = new AbortController();
  let last = 0;
  change(path, { done: last, end });
  try {
    return await work(end.signal, (done) => {
      const next = Math.floor(100 * Math.min(1, done)) / 100;
      if (next === last) return;
      last = next;
      change(path, { done: next, end });
    });
  } catch (error) {
    // A phone words a broken-off transfer in its own way.
    throw end.signal.aborted ? Object.assign(new Error('cancelled'), { name: 'AbortError' }) : error;
  } finally {
    change(path, null);
  }
}
