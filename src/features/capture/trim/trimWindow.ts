/** The part of a video that is kept: as long as allowed, and moved along it. All times are milliseconds. */
export interface TrimWindow {
  /** Length of the whole video in ms. */
  total: number;
  /** Length of the selected part in ms. */
  length: number;
}

export function trimWindow(durationMs: number | undefined, maxMs: number): TrimWindow {
  const total = Math.max(durationMs ?? 0, 1000);
  return { total, length: Math.min(maxMs, total) };
}

export const keptWithin = ({ total, length }: TrimWindow, start: number): number =>
  Math.max(0, Math.min(start, total - length));

/** Where the part begins whose middle is at this fraction of the video. */
export const startAround = (window: TrimWindow, place: number): number =>
  keptWithin(window, place * window.total - window.length / 2);
