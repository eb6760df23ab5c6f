/** The part of a video that is kept: as long as the limit allows, and movable along the video. All times are in ms. */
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

/** The start of the part whose middle is at this fraction of the video. */
export const startAround = (window: TrimWindow, place: number): number =>
  keptWithin(window, place * window.total - window.length / 2);
