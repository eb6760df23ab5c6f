/** Look of the caption on a photo sticker. Sizes are in points of the preview box. */
export interface StickerDrawing {
  photo: string;
  /** Empty: no caption. */
  text: string;
  atTop: boolean;
  isDark: boolean;
}

export const BOX = 280;
export const CAPTION = { side: 12, edge: 14, size: 34, lines: 3, lineHeight: 1.1, glow: 6 };

export const inkOfCaption = (isDark: boolean) =>
  isDark ? { color: '#111111', glow: 'rgba(255,255,255,0.9)' } : { color: '#FFFFFF', glow: 'rgba(0,0,0,0.85)' };

/** Breaks a text into lines; null when it does not fit. */
export function linesOf(
  pieces: readonly string[],
  fits: (line: string) => boolean,
  most: number = CAPTION.lines,
): string[] | null {
  const lines: string[] = [];
  let line = '';
  for (const piece of pieces) {
    if (fits((line + piece).trim())) line += piece;
    else {
      if (line.trim()) lines.push(line.trim());
      if (!fits(piece.trim())) return null;
      line = piece;
    }
  }
  if (line.trim()) lines.push(line.trim());
  return lines.length <= most ? lines : null;
}
