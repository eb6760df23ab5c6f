/** Stores one link that can't open before the user has signed in or entered the PIN. It expires after half an hour. */
import { activeUid } from '../stores/account';
import { readPref, writePref } from '../stores/prefs';
import type { Path } from './path';

const PREF = 'pendingLink';
const EXPIRES_AFTER_MS = 1_800_000;
/**
 * Links to payments and shops have already redirected to their screens when the PIN check starts, so these screens
 * count too. The last group is opened by shares from other apps and by the shortcuts of the app's icon.
 */
const ACCEPTED =
  /^\/((s|p|u|j|join|l|c|channel|community|chat|shop|pc|pay|sticker-pack)\/|(pay-confirm|business\/catalogue)\?|(share-in|contacts|notes|status\/(voice|text))$)/;

/**
 * Ignores paths that are not accepted. An earlier link then stays. A link of a signed-in user opens only for that
 * account, because another person may sign in next.
 */
export function rememberLink(path: string): void {
  if (ACCEPTED.test(path)) writePref(PREF, JSON.stringify({ path, at: Date.now(), uid: activeUid() }));
}

/** Returns a remembered path once. */
export function takeLink(): Path | undefined {
  const text = readPref(PREF, '');
  if (text === '') return undefined;
  // Cleared first, so that an unreadable value does not stay.
  writePref(PREF, '');
  try {
    const { path, at, uid } = JSON.parse(text) as { path?: unknown; at?: unknown; uid?: unknown };
    if (typeof path !== 'string' || typeof at !== 'number' || at === 0) return undefined;
    if (uid && uid !== activeUid()) return undefined;
    return Date.now() - at > EXPIRES_AFTER_MS ? undefined : (path as Path);
  } catch {
    return undefined;
  }
}
