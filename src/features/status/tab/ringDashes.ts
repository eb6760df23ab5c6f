/** Geometry of the ring around a status circle, which has one segment per status. */

export const RING_RADIUS = 28;
const ROUND = 2 * Math.PI * RING_RADIUS;
const GAP = 4;

/**
 * Dash patterns for two SVG circles that start at the top: the seen segments come first, then the new ones. A pattern
 * is undefined if it has no segments.
 */
export function ringDashes(count: number, seen: number): { seen?: number[]; fresh?: number[] } {
  const step = ROUND / count;
  // With very many statuses, the gaps would leave no room for the segments.
  const gap = count > 1 && step > GAP ? GAP : 0;
  const some = (from: number, to: number) => {
    if (from >= to) return undefined;
    const segments = Array.from({ length: to - from }, (_, at) => [step - gap, at < to - from - 1 ? gap : ROUND]);
    return [0, from * step, ...segments.flat()];
  };
  return { seen: some(0, Math.min(seen, count)), fresh: some(Math.min(seen, count), count) };
}
