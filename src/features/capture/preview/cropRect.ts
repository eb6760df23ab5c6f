/** The geometry of the crop frame. All lengths are fractions of the picture. */
import type { PicturePart } from '@/platform/types';

export const WHOLE: PicturePart = { x: 0, y: 0, width: 1, height: 1 };
const SMALLEST = 0.1;
const NEARLY_ALL = 0.98;

export const CORNERS = ['topLeft', 'topRight', 'bottomLeft', 'bottomRight'] as const;
export type Corner = (typeof CORNERS)[number];

export const between = (least: number, value: number, most: number) => Math.max(least, Math.min(value, most));

export const isNearlyAll = ({ width, height }: PicturePart) => width > NEARLY_ALL && height > NEARLY_ALL;

export const movedBy = (rect: PicturePart, dx: number, dy: number): PicturePart => ({
  ...rect,
  x: between(0, rect.x + dx, 1 - rect.width),
  y: between(0, rect.y + dy, 1 - rect.height),
});

/** Moves one side of the frame, while the opposite side stays. */
function pulled(start: number, length: number, by: number, isStart: boolean): [start: number, length: number] {
  if (!isStart) return [start, between(SMALLEST, length + by, 1 - start)];
  const next = between(0, start + by, start + length - SMALLEST);
  return [next, start + length - next];
}

export function pulledAt(corner: Corner, rect: PicturePart, dx: number, dy: number): PicturePart {
  const [x, width] = pulled(rect.x, rect.width, dx, corner.endsWith('Left'));
  const [y, height] = pulled(rect.y, rect.height, dy, corner.startsWith('top'));
  return { x, y, width, height };
}
