/** Matches a letter with its accents, a flag, or an emoji with its skin tone and everything joined to it. */
const MARKS = '[\\u0300-\\u036F\\uFE0F\\u20E3\\u{1F3FB}-\\u{1F3FF}\\u{E0020}-\\u{E007F}]*';
const LAST = new RegExp(`(?:[\\u{1F1E6}-\\u{1F1FF}]{2}|.${MARKS}(?:\\u200D.${MARKS})*)$`, 'su');

/** Index at which the visible character before `end` begins. It may consist of many code units. */
export const startOfLastCharacter = (text: string, end: number): number =>
  end - (LAST.exec(text.slice(Math.max(0, end - 40), end))?.[0].length ?? 0);
