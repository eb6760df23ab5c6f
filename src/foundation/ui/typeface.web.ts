/** Left to itself a browser draws letters that the face lacks (ɛ, ɔ, Cyrillic) with serifs, in the midst of a word. */
export const typeface = (face: string): string => `${face}, system-ui, sans-serif`;
