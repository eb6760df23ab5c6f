/** Shadow that keeps white text readable on light backgrounds. */
export const legible = {
  textShadowColor: 'rgba(0,0,0,0.35)',
  textShadowOffset: { width: 0, height: 1 },
  textShadowRadius: 5,
};

/** Font sizes of a text status, largest first. Longer texts get a smaller size, so that they fit on a small phone. */
const SIZES = [
  { fontSize: 30, lineHeight: 40 },
  { fontSize: 24, lineHeight: 32 },
  { fontSize: 19, lineHeight: 26 },
  { fontSize: 15.5, lineHeight: 21 },
  { fontSize: 12.5, lineHeight: 17 },
] as const;

/** Space for the text on a phone with 360 × 640 points. */
const WIDTH = 312;
const HEIGHT = 400;
/** Average width of a character as a fraction of the font size. */
const BREADTH = 0.55;

export function textFit(text: string): { fontSize: number; lineHeight: number } {
  const paragraphs = text.split('\n');
  const fits = SIZES.find(({ fontSize, lineHeight }) => {
    const inLine = Math.floor(WIDTH / (fontSize * BREADTH));
    const lines = paragraphs.reduce((sum, { length }) => sum + Math.max(1, Math.ceil(length / inLine)), 0);
    return lines * lineHeight <= HEIGHT;
  });
  return fits ?? SIZES[SIZES.length - 1]!;
}
