/** Splits long work into short slices, so that the app can render and react to touches in between. */

/** Half of the 8 ms that a slice may take: the clock is coarse, and the item in progress is finished first. */
const SLICE_MS = 4;

interface Scheduler {
  yield?(): Promise<void>;
}

/** When the current uninterrupted work began; 0 after the app could render. */
let heldSince = 0;

function heldFor(): number {
  const now = Date.now();
  if (!heldSince) {
    heldSince = now;
    setTimeout(() => {
      if (heldSince === now) heldSince = 0;
    }, 0);
  }
  return now - heldSince;
}

/** `scheduler.yield` avoids the 4 ms by which browsers delay each repeated timer. */
async function letScreenDraw(): Promise<void> {
  const { scheduler } = globalThis as { scheduler?: Scheduler };
  await (scheduler?.yield?.() ?? new Promise((resolve) => setTimeout(resolve, 0)));
  heldSince = 0;
}

/** Processes one item after the other and resolves to the results of `work`. */
export async function inSlices<T, R>(
  items: Iterable<T>,
  work: (item: T, index: number) => R | Promise<R>,
): Promise<R[]> {
  const results: R[] = [];
  for (const item of items) {
    const result = work(item, results.length);
    results.push(result instanceof Promise ? await result : result);
    if (heldFor() >= SLICE_MS) await letScreenDraw();
  }
  return results;
}
