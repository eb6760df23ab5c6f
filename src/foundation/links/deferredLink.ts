/** One link that cannot be opened yet, because nobody is signed in or the PIN is asked for: kept for half an hour. */
import { readPref, writePref } from '../stores/prefs';

const PREF = 'pendingLink';
const GOOD_FOR_MS = 1_800_000;
/** A link to pay somebody has moved on to its screen by the time the PIN turns out to be due. */
const ACCEPTED = /^\/((s|p|u|j|join|l|c|channel|community|chat|shop|pc|pay|sticker-pack)\/|pay-confirm\?)/;

/** Paths that may not wait are not remembered; an earlier one then stays. */
export function rememberLink(path: string): void {
  if (ACCEPTED.test(path)) writePref(PREF, JSON.stringify({ path, at: Date.now() }));
}

/** Hands a remembered path out once. */
export function takeLink(): string | undefined {
  const text = readPref(PREF, '');
  if (text === '') return undefined;
  // Cleared before it is looked at: a value that cannot be read must not stay.
  writePref(PREF, '');
  try {
    const { path, at } = JSON.parse(text) as { path?: unknown; at?: unknown };
    if (typeof path !== 'string' || typeof at !== 'number' || at === 0) return undefined;
    return Date.now() - at > GOOD_FOR_MS ? undefined : path;
  } catch {
    return undefined;
  }
}
