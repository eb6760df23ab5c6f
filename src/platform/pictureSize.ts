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

/** Which part of a picture is kept, and its output size. Pictures are never enlarged. */
export function pictureSize(width: number, height: number, wanted: Wanted) {
  const from = kept(width, height, wanted);
  const scale = Math.min(1, (wanted.side ?? Number.POSITIVE_INFINITY) / Math.max(from.width, from.height));
  return {
    from,
    // A very long and thin picture keeps at least one pixel.
    width: Math.max(1, Math.round(from.width * scale)),
    height: Math.max(1, Math.round(from.height * scale)),
  };
}

/** The still image of a video. Chats always load it, also on expensive mobile data, so it is small. */
export const VIDEO_STILL = { atMs: 500, side: 800, quality: 0.6 };
