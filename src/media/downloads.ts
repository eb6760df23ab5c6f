/** The running downloads by storage path, with their progress and a way to cancel them. */
import { createStore } from '@/foundation/stores/store';

interface Download {
  /** From 0 to 1 in steps of a hundredth, so that the progress ring doesn't rerender for every packet. */
  done: number;
  end: AbortController;
}

const running = createStore<ReadonlyMap<string, Download>>(new Map());

/** Undefined while the file isn't downloading. */
export const useDownloadProgress = (path?: string | null): number | undefined =>
  running.use((all) => (path ? all.get(path)?.done : undefined));

/** All callers that wait for the file get an `AbortError`. */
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

/** Runs a download and publishes its progress under the path. */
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
    // Phones report a cancelled transfer with an error of their own.
    throw end.signal.aborted ? Object.assign(new Error('cancelled'), { name: 'AbortError' }) : error;
  } finally {
    change(path, null);
  }
}
