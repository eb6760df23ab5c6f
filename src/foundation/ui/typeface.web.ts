/** Without these fallbacks, a browser renders characters that the font lacks (ɛ, ɔ, Cyrillic) with serifs. */
export const typeface = (face: string): string => `${face}, system-ui, sans-serif`;
