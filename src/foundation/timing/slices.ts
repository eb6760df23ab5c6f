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

const AT_ONCE = 4;

/** Like `inSlices`, for encryption. The browser does it in other threads, where several items take little longer than one. */
export async function inParallel<T, R>(
  items: readonly T[],
  work: (item: T, index: number) => Promise<R>,
): Promise<R[]> {
  const starts = Array.from({ length: Math.ceil(items.length / AT_ONCE) }, (_, i) => i * AT_ONCE);
  const parts = await inSlices(starts, (from) =>
    Promise.all(items.slice(from, from + AT_ONCE).map((item, i) => work(item, from + i))),
  );
  return parts.flat();
}
