/**
 * Who uses the app now. Several people may use one phone in turn; when the account changes, the lists that are kept
 * under names without an account are put aside for their owner and those of the next account come back.
 */
import { logFailure } from '../errors';
import { createListeners } from './listeners';
import { flushPrefs, readPref, writePrefInOrder } from './prefs';

export const ACCOUNT_PREFS = [
  'broadcasts',
  'chatLists',
  'quickReplies',
  'aiChat',
  'statusPrivacy',
  'recentStickers',
  'myStickers',
  'recentEmoji',
  'lockedChats',
] as const;

/** Whose values the account's preferences hold now; never written on a device that had no account yet. */
export const OWNER_PREF = 'acct.owner';
const NOBODY = '-';

/** Where the values of an account wait while another one, or nobody, uses the app. */
export const stashPref = (uid: string) => `acct.${uid}`;

interface PrefAccess {
  /** The empty text when there is nothing. */
  read(name: string): string;
  /** The changes must reach storage in this order. */
  write(name: string, value: string): void;
}

/**
 * Swaps the values; tells whether any of them changed. The order of the writes makes it safe to stop anywhere, on a full
 * disk or when the app is killed: the stash is stored before anything is cleared, and while the values are a mixture
 * they belong to nobody, so they never end up in somebody's stash.
 */
export function switchAccountPrefs(
  uid: string | null,
  io: PrefAccess,
  names: readonly string[] = ACCOUNT_PREFS,
): boolean {
  const owner = io.read(OWNER_PREF);
  const target = uid ?? NOBODY;
  if (owner === target) return false;

  if (owner !== '' && owner !== NOBODY) {
    const kept = names.map((name) => [name, io.read(name)]).filter(([, value]) => value !== '');
    io.write(stashPref(owner), JSON.stringify(Object.fromEntries(kept)));
    io.write(OWNER_PREF, NOBODY);
  }

  const stash = uid === null ? '' : io.read(stashPref(uid));
  // The first account of a device takes over the lists that it finds.
  const takesOver = owner === '' && uid !== null && stash === '';
  const restored = takesOver ? null : parseStash(stash);
  let changed = false;
  if (restored) {
    for (const name of names) {
      const value = restored[name];
      const text = typeof value === 'string' ? value : '';
      if (io.read(name) === text) continue;
      io.write(name, text);
      changed = true;
    }
  }

  if (io.read(OWNER_PREF) !== target) io.write(OWNER_PREF, target);
  if (uid !== null && stash !== '') io.write(stashPref(uid), '');
  return changed;
}

function parseStash(text: string): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text || '{}');
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? { ...value } : {};
  } catch {
    return {};
  }
}

let current: string | null = null;
let wasSet = false;
const listeners = createListeners<[uid: string | null]>();

export const activeUid = (): string | null => current;

/** The preferences are swapped and stored before the first listener hears of the change. */
export function setActiveUid(uid: string | null): void {
  // The first call does its work even for nobody: the last run may have ended with an account active.
  if (wasSet && uid === current) return;
  wasSet = true;
  current = uid;
  try {
    switchAccountPrefs(uid, { read: (name) => readPref(name, ''), write: writePrefInOrder });
    flushPrefs();
  } catch (error) {
    logFailure('Changing to the lists of the account', error);
  }
  listeners.emit(uid);
}

/** Called after each change, in the order of signing up; returns the way to stop. */
export const onActiveUid = listeners.add;
