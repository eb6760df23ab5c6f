/** What the preview knows of each item, and what becomes of them when they are sent. */
import type { MediaItem } from '@/media/pick';
import type { Picture } from '@/platform/types';
import { isMarked, type Marks, NO_MARKS } from './marks';

export interface Entry {
  key: number;
  item: MediaItem;
  caption: string;
  marks: Marks;
}

export const entriesOf = (items: readonly MediaItem[]): Entry[] =>
  items.map((item, key) => ({ key, item, caption: '', marks: NO_MARKS }));

export const isUntouched = ({ caption, marks }: Entry) => !caption.trim() && !isMarked(marks);

/** Crop, rotate and the pens are for pictures that stand still. */
export const canMark = ({ kind, gif }: MediaItem) => kind === 'image' && !gif;

export const canHaveHd = ({ kind, gif }: MediaItem) => kind !== 'file' && !gif;

export const canBeOnce = (entries: readonly Entry[]) => entries.length === 1 && entries[0]!.item.kind !== 'file';

/**
 * Pickers may tell no size of a picture, or that of the picture lying down. What was shown may be a smaller copy, so only its
 * shape counts. Undefined: the size was right.
 */
export function trueSize({ width = 0, height = 0 }: MediaItem, seen: { width: number; height: number }) {
  const isShape = (wide: number, high: number) => Math.abs((wide * seen.height) / (high * seen.width) - 1) < 0.02;
  if (isShape(width, height)) return undefined;
  return isShape(height, width) ? { width: height, height: width } : { width: seen.width, height: seen.height };
}

const WIDEST = 1600;
const WIDEST_HD = 3000;

/** How wide a marked picture goes out. */
export const bakedWidth = (width: number, hd: boolean): number => Math.min(width, hd ? WIDEST_HD : WIDEST);

/**
 * Lays the marks into the pictures, one after the other: each takes the memory of a whole photo. When one fails all of it
 * does, since a picture must never go out without the marks that were to hide something.
 */
export async function bakedItems(
  entries: readonly Entry[],
  bake: (entry: Entry) => Promise<Picture>,
): Promise<MediaItem[]> {
  const items: MediaItem[] = [];
  for (const entry of entries) {
    const isBaked = canMark(entry.item) && isMarked(entry.marks);
    items.push(isBaked ? { kind: 'image', ...(await bake(entry)) } : entry.item);
  }
  return items;
}
