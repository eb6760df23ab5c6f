/** The font family for styles. The phone takes characters that the font lacks from its own fonts. */
export const typeface = (face: string): string => face;
