let last: Promise<unknown> = Promise.resolve();

// Phones keep no reason in their signals.
export const whyEnded = (signal: AbortSignal): unknown => signal.reason ?? new Error('The work was ended');

/** One video at a time: each takes all that the device has. Whoever gives up does not wait for the others. */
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
