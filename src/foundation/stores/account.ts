/**
 * The active account. Several people may share one phone: when the account changes, lists that are stored under names
 * without an account are stashed for their owner, and those of the next account are restored.
 */
import { secureItems } from '@/platform/secureItems';
import { logFailure } from '../errors';
import { createHookList } from './hookList';
import { createListeners } from './listeners';
import { itemName } from './prefStore';
import { flushPrefs, readPref, removePref, writePrefInOrder } from './prefs';
import { onAccountGone } from './signOutSteps';

export const ACCOUNT_PREFS = [
  'broadcasts',
  'chatLists',
  'quickReplies',
  'orderDrafts',
  'productDrafts',
  'productEdits',
  'reviewDrafts',
  'aiChat',
  'statusPrivacy',
  'recentStickers',
  'myStickers',
  'recentEmoji',
  'lockedChats',
  'market',
  'requestPayments',
  'attempts',
] as const;

/** The account whose values the preferences hold now. Empty on a device that has not set any account yet. */
export const OWNER_PREF = 'acct.owner';
const NOBODY = '-';

/** Holds an account's values while another account, or none, is active. */
export const stashPref = (uid: string) => `acct.${uid}`;

interface PrefAccess {
  /** Empty if there is no value. */
  read(name: string): string;
  /** Writes must reach storage in the order of the calls. */
  write(name: string, value: string): void;
}

/**
 * Swaps the values and returns whether any of them changed. The order of the writes makes any interruption safe, such
 * as a full disk or a killed app: the stash is stored before anything is cleared, and while the values are mixed they
 * have no owner, so they never end up in a stash.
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

type Lists = { [Name in (typeof ACCOUNT_PREFS)[number]]?: unknown };
/** Runs when an account's lists are deleted, for what is stored under the ids in them or that of the account. */
export const onListsDropped = createHookList<[lists: Lists, uid: string]>();

/** Deletes the lists of an account that is not active. */
export async function dropLists(uid: string): Promise<void> {
  const lists = parseStash(readPref(stashPref(uid), ''));
  removePref(stashPref(uid));
  await onListsDropped.run(lists, uid);
}
onAccountGone.add('lists', dropLists);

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

/** Swaps and stores the preferences before the first listener runs. */
export function setActiveUid(uid: string | null): void {
  // The first call always swaps, even for null, because the last run may have ended with an account active.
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

/** Emits after each change, in the order of subscription. Returns a function that unsubscribes. */
export const onActiveUid = listeners.add;

/**
 * For stores that cache one of the lists: otherwise their next change would undo those of another browser tab. A tab
 * that signs out clears the lists, but this one needs them until it is signed out too.
 */
export function onOtherTabs(name: (typeof ACCOUNT_PREFS)[number], listener: () => void): void {
  secureItems.onOtherTabs?.((items) => {
    if (items.includes(itemName(name)) && readPref(OWNER_PREF, '') === current) listener();
  });
}
