/** On Linux, the system's own font has some smileys in black and white, so the coloured ones come before it. */
const SMILEYS = "'Apple Color Emoji', 'Segoe UI Emoji', 'Noto Color Emoji'";

/** Without these fallbacks, a browser renders characters that the font lacks (ɛ, ɔ, Cyrillic) with serifs. */
export const typeface = (face: string): string => `${face}, ${SMILEYS}, system-ui, sans-serif`;
