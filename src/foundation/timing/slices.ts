/** Long work in short slices, so that the screen is drawn and touches are heard in between. */

/** Half of the 8 ms that may pass: the clock is coarse, and the item that crosses the line is finished first. */
const SLICE_MS = 4;

interface Scheduler {
  yield?(): Promise<void>;
}

/** Since when all work together has held the screen; 0 while it has its turn. */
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

/** The browser delays repeated timers by 4 ms each, but not its own way to take turns. */
async function letScreenDraw(): Promise<void> {
  const { scheduler } = globalThis as { scheduler?: Scheduler };
  await (scheduler?.yield?.() ?? new Promise((resolve) => setTimeout(resolve, 0)));
  heldSince = 0;
}

/** One item after the other; gives what `work` made of them. */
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
