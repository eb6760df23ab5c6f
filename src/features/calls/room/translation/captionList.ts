/** The latest captions of a call, each for as long as it is shown. */

export interface CaptionEntry {
  id: string;
  /** A user id. */
  who: string;
  /** May be empty. */
  name: string;
  original: string;
  /** Translated if possible. */
  text: string;
  /** The caption was already in the user's own language. */
  same: boolean;
  at: number;
}

const MOST = 6;
const SHOWN_MS = 9000;

/** Adds a caption. A longer version with the same id replaces the earlier one. */
export const withCaption = (list: readonly CaptionEntry[], entry: CaptionEntry): readonly CaptionEntry[] =>
  [...list.filter(({ id }) => id !== entry.id), entry].slice(-MOST);

export function stillShown(list: readonly CaptionEntry[], now: number): readonly CaptionEntry[] {
  const left = list.filter(({ at }) => now - at <= SHOWN_MS);
  return left.length === list.length ? list : left;
}
