import type { JpegOptions } from './types';

type Wanted = Pick<JpegOptions, 'side' | 'square' | 'part'>;

function kept(width: number, height: number, { square, part }: Wanted) {
  if (part) {
    const x = Math.min(Math.round(part.x * width), width - 1);
    const y = Math.min(Math.round(part.y * height), height - 1);
    const within = (length: number, room: number) => Math.max(1, Math.min(Math.round(length), room));
    return { x, y, width: within(part.width * width, width - x), height: within(part.height * height, height - y) };
  }
  if (!square) return { x: 0, y: 0, width, height };
  const shorter = Math.min(width, height);
  const middle = (length: number) => Math.round((length - shorter) / 2);
  return { x: middle(width), y: middle(height), width: shorter, height: shorter };
}

/** Which part of a picture is kept, and the size in which it comes out; never larger than it was. */
export function pictureSize(width: number, height: number, wanted: Wanted) {
  const from = kept(width, height, wanted);
  const scale = Math.min(1, (wanted.side ?? Number.POSITIVE_INFINITY) / Math.max(from.width, from.height));
  return {
    from,
    // A very long and thin picture keeps its last pixel.
    width: Math.max(1, Math.round(from.width * scale)),
    height: Math.max(1, Math.round(from.height * scale)),
  };
}

/** Stills stand for videos in a chat and are always loaded, also where data are dear. */
export const FRAME = { atMs: 500, side: 800, quality: 0.6 };
