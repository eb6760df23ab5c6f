/**
 * Whom the user's statuses are for from now on. The choice lies on this device and on the backend, which other phones of the
 * account ask. One that the backend has not confirmed yet is marked, and then the device's is the one that counts.
 */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { watchSignIn } from '@/keys/ringStore';

export const PRIVACY_MODES = ['contacts', 'except', 'only', 'close'] as const;
export type PrivacyMode = (typeof PRIVACY_MODES)[number];

export interface StatusPrivacy {
  mode: PrivacyMode;
  /** The people of each mode; they outlive a change of mode. */
  except: string[];
  only: string[];
  close: string[];
}

/** Kept in one text with the choice, so that both change hands when another account takes over. */
interface StoredPrivacy extends StatusPrivacy {
  unsent?: true;
}

/** The preference belongs to the account. */
const PREF = 'statusPrivacy';
const DEFAULTS: StatusPrivacy = { mode: 'contacts', except: [], only: [], close: [] };

function read(text = readPref(PREF, '')): StoredPrivacy {
  try {
    return { ...DEFAULTS, ...JSON.parse(text) };
  } catch {
    return DEFAULTS;
  }
}

const write = (choice: StoredPrivacy) => writePref(PREF, JSON.stringify(choice));

export function statusPrivacy(): StatusPrivacy {
  const { unsent: _, ...choice } = read();
  return choice;
}

/** Counts changes. An answer that was requested before the latest one is ignored. */
let changes = 0;

/** Holds at once for what is posted from this device; the backend is told as soon as it can be. */
export function setStatusPrivacy({ mode, except, only, close }: StatusPrivacy): void {
  changes += 1;
  write({ mode, except, only, close, unsent: true });
  sendUnsent().catch(() => {});
}

let sending: { uid: string; done: Promise<void> } | undefined;

/** Sends unsent choices one at a time, so that an older one can't arrive last. */
export function sendUnsent(): Promise<void> {
  const uid = activeUid();
  if (!uid || !read().unsent) return Promise.resolve();
  if (sending?.uid !== uid) {
    const own = {
      uid,
      done: save(uid).finally(() => {
        if (sending === own) sending = undefined;
      }),
    };
    sending = own;
  }
  return sending.done;
}

async function save(uid: string): Promise<void> {
  const { signal, isOver } = watchSignIn(uid);
  for (let text = readPref(PREF, ''); read(text).unsent; text = readPref(PREF, '')) {
    const { unsent: _, ...choice } = read(text);
    const { mode, except, only, close } = choice;
    await supabase
      .rpc('set_status_privacy', { p_mode: mode, p_except: except, p_only: only, p_close: close })
      .abortSignal(signal)
      .throwOnError();
    if (isOver() || activeUid() !== uid) return;
    if (readPref(PREF, '') === text) write(choice);
  }
}

interface Answer extends StatusPrivacy {
  /** The account has made a choice. */
  set: boolean;
}

let synced: Promise<void> | undefined;

/** Learns once in each sign-in what was chosen on another phone. Rejects when that failed; the next call tries again. */
export function syncStatusPrivacy(): Promise<void> {
  if (read().unsent) return sendUnsent();
  if (!synced) {
    const own = sync();
    synced = own;
    own.catch(() => {
      if (synced === own) synced = undefined;
    });
  }
  return synced;
}

export function forgetStatusPrivacySync(): void {
  changes += 1;
  synced = undefined;
}

/** A backup may bring back a choice that was unsent long ago. What the account has chosen since counts more. */
export function forgetRestoredPrivacy(): void {
  if (read().unsent) write(statusPrivacy());
  forgetStatusPrivacySync();
}

async function sync(): Promise<void> {
  const uid = activeUid();
  const before = changes;
  const answer = await callProcedure<Answer | null>('my_status_privacy');
  if (!uid || activeUid() !== uid || !answer) throw new Error('no answer for this account');
  if (changes !== before) return;
  const { set, mode, except, only, close } = answer;
  const own = statusPrivacy();
  if (set) {
    write({
      mode: PRIVACY_MODES.includes(mode) ? mode : 'contacts',
      except: except ?? [],
      only: only ?? [],
      close: close ?? [],
    });
  } else if (own.mode !== 'contacts' || own.except.length || own.only.length || own.close.length) {
    setStatusPrivacy(own);
  } else write(own);
}

/**
 * The choice for whoever acts on it. Rejects on a phone that holds none and can't ask for it: the account may have shut out
 * people on another one.
 */
export async function knownStatusPrivacy(): Promise<StatusPrivacy> {
  if (!read().unsent) {
    await syncStatusPrivacy().catch((error) => {
      if (!readPref(PREF, '')) throw error;
    });
  }
  // Another account came or went while the answer was on its way.
  if (!readPref(PREF, '')) throw new Error('no choice is known yet');
  return statusPrivacy();
}
