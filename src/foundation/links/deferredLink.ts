/** One link that cannot be opened yet, because nobody is signed in or the PIN is asked for: kept for half an hour. */
import { readPref, writePref } from '../stores/prefs';

const PREF = 'pendingLink';
const GOOD_FOR_MS = 1_800_000;
/**
 * Links to pay somebody and to shops have moved on to their screens by the time the PIN turns out to be due. The last ones are
 * what shares from other apps and the menu of the app's icon open.
 */
const ACCEPTED =
  /^\/((s|p|u|j|join|l|c|channel|community|chat|shop|pc|pay|sticker-pack)\/|(pay-confirm|business\/catalogue)\?|(share-in|contacts|notes|status\/(voice|text))$)/;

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
