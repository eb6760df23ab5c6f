/** White words can be read on the light backgrounds too. */
export const legible = {
  textShadowColor: 'rgba(0,0,0,0.35)',
  textShadowOffset: { width: 0, height: 1 },
  textShadowRadius: 5,
};

/** Sizes of a text status, from the largest: a long text is drawn smaller, so that all of it can be read on a small phone. */
const SIZES = [
  { fontSize: 30, lineHeight: 40 },
  { fontSize: 24, lineHeight: 32 },
  { fontSize: 19, lineHeight: 26 },
  { fontSize: 15.5, lineHeight: 21 },
  { fontSize: 12.5, lineHeight: 17 },
] as const;

/** The room for it on a phone of 360 × 640, in points. */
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
