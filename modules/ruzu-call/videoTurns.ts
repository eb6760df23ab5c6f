let last: Promise<unknown> = Promise.resolve();

// Abort signals have no reason on phones.
export const whyEnded = (signal: AbortSignal): unknown => signal.reason ?? new Error('The work was ended');

/**
 * Runs one video task at a time, because each needs all of the device's power. A cancelled task doesn't wait for the
 * others.
 */
export function inTurn<T>(work: () => Promise<T>, signal?: AbortSignal): Promise<T> {
  const start = () => {
    if (signal?.aborted) throw whyEnded(signal);
    return work();
  };
  const done = last.then(start, start);
  last = done;
  const ended = new Promise<never>((_, reject) => signal?.addEventListener('abort', () => reject(whyEnded(signal))));
  return Promise.race([done, ended]);
}
