/** Result rows of the benchmarks, and helpers to compute typical values. */
export interface Row {
  name: string;
  value: number;
  unit: string;
}

export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]!;

/** The median time of `runs` runs in ms. `work` may return its own measurement. */
export async function medianTime(runs: number, work: () => unknown): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < runs; run++) {
    const started = performance.now();
    const own = await work();
    times.push(typeof own === 'number' ? own : performance.now() - started);
  }
  return median(times);
}
