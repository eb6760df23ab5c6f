/** Which part of a picture is kept, and the size in which it comes out; never larger than it was. */
export function pictureSize(
  width: number,
  height: number,
  { side = Number.POSITIVE_INFINITY, square = false }: { side?: number; square?: boolean },
) {
  const shorter = Math.min(width, height);
  const kept = square ? { width: shorter, height: shorter } : { width, height };
  const scale = Math.min(1, side / Math.max(kept.width, kept.height));
  return {
    from: { x: Math.round((width - kept.width) / 2), y: Math.round((height - kept.height) / 2), ...kept },
    // A very long and thin picture keeps its last pixel.
    width: Math.max(1, Math.round(kept.width * scale)),
    height: Math.max(1, Math.round(kept.height * scale)),
  };
}

/** Stills stand for videos in a chat and are always loaded, also where data are dear. */
export const FRAME = { atMs: 500, side: 800, quality: 0.6 };
