/** Long work in short slices, so that the screen is drawn and touches are heard in between. */

const SLICE_MS = 8;

interface Scheduler {
  yield?(): Promise<void>;
}

/** The browser delays repeated timers by 4 ms each, but not its own way to take turns. */
function letScreenDraw(): Promise<void> {
  const { scheduler } = globalThis as { scheduler?: Scheduler };
  return scheduler?.yield?.() ?? new Promise((resolve) => setTimeout(resolve, 0));
}

/** One item after the other; gives what `work` made of them. */
export async function inSlices<T, R>(
  items: Iterable<T>,
  work: (item: T, index: number) => R | Promise<R>,
): Promise<R[]> {
  const results: R[] = [];
  let begun = performance.now();
  for (const item of items) {
    const result = work(item, results.length);
    results.push(result instanceof Promise ? await result : result);
    if (performance.now() - begun < SLICE_MS) continue;
    await letScreenDraw();
    begun = performance.now();
  }
  return results;
}
