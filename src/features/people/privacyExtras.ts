/**
 * Two account settings: how long messages last in chats that the user starts, and whether strangers may start one. To
 * block strangers, or to silence unknown callers, the server needs the user's contacts. Only the device with the
 * address book uploads or clears them, so that a computer never deletes them.
 */
import { useCallback, useEffect } from 'react';
import { logFailure } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { textHash } from '@/foundation/text/textHash';
import { clearKnownContacts, myPrivacyExtra, syncKnownContacts, updatePrivacyExtra } from '@/messaging/chatService';
import { useOwnChange } from '@/messaging/live/useOwnChange';
import { addressBook } from '@/platform/addressBook';
import { extraOn, onExtras } from '@/session/extras';
import { useSession } from '@/session/SessionProvider';
import { storedContacts } from './contacts/contactsStored';

interface PrivacyExtra {
  /** 0 keeps messages forever. */
  defaultDisappearSecs: number;
  blockUnknown: boolean;
}

export const DISAPPEAR_CHOICES = [0, 86_400, 604_800, 7_776_000] as const;

const NONE: PrivacyExtra = { defaultDisappearSecs: 0, blockUnknown: false };
const extraPref = (uid: string) => `privacyExtra.${uid}`;
/**
 * What the server's contact list was made from: a hash of the ids, "clear" if the list must be deleted, "" if it is
 * empty.
 */
const listPref = (uid: string) => `knownSync.${uid}`;

const extras = createStore<ReadonlyMap<string, PrivacyExtra>>(new Map());
onPrefsRestored.add('privacyExtras', () => extras.set(new Map()));

function normalised(value: Partial<Record<keyof PrivacyExtra, unknown>> | null): PrivacyExtra {
  return { defaultDisappearSecs: Number(value?.defaultDisappearSecs) || 0, blockUnknown: value?.blockUnknown === true };
}

function extraOf(uid: string): PrivacyExtra {
  const held = extras.get().get(uid);
  if (held || !uid) return held ?? NONE;
  try {
    return normalised(JSON.parse(readPref(extraPref(uid), 'null')));
  } catch {
    return NONE;
  }
}

function keep(uid: string, news: Partial<PrivacyExtra>): void {
  const extra = { ...extraOf(uid), ...news };
  writePref(extraPref(uid), JSON.stringify(extra));
  extras.set((old) => new Map(old).set(uid, extra));
}

const needsList = (uid: string): boolean => extraOf(uid).blockUnknown || extraOn('silenceUnknown');

let last: Promise<unknown> = Promise.resolve();

/**
 * Runs requests one after the other, so that clearing the list can't delete one that was just uploaded for blocking.
 */
function runInOrder<T>(work: () => Promise<T>): Promise<T> {
  const done = last.then(work);
  last = done.catch(() => {});
  return done;
}

/** Number of timer changes being saved. Until they are, a response may still hold the old timer. */
let newTimers = 0;
/** The timer that the server has meanwhile. */
let savedTimer = 0;

async function refresh(uid: string): Promise<void> {
  const answer = await myPrivacyExtra();
  if (!answer) return;
  const { defaultDisappearSecs, blockUnknown } = normalised(answer);
  keep(uid, newTimers ? { blockUnknown } : { defaultDisappearSecs, blockUnknown });
}

/** Shows the new choice at once. Resolves to whether the server accepted it. */
export async function setDefaultTimer(uid: string, secs: number): Promise<boolean> {
  if (!uid) return false;
  if (!newTimers) savedTimer = extraOf(uid).defaultDisappearSecs;
  keep(uid, { defaultDisappearSecs: secs });
  newTimers += 1;
  try {
    await runInOrder(() => updatePrivacyExtra(uid, { default_disappear_secs: secs }));
    savedTimer = secs;
    return true;
  } catch {
    // A later change is still being saved and stays on the screen.
    if (newTimers === 1) keep(uid, { defaultDisappearSecs: savedTimer });
    return false;
  } finally {
    newTimers -= 1;
  }
}

interface BlockingAnswer {
  ok: boolean;
  /** True if the user has no known contacts, so that nobody new can write to them. */
  noContacts?: boolean;
}

export async function setBlockUnknown(uid: string, on: boolean): Promise<BlockingAnswer> {
  if (!uid) return { ok: false };
  return runInOrder(() => (on ? block(uid) : unblock(uid))).catch(() => ({ ok: false }));
}

async function knownIds(): Promise<string[]> {
  const friends = (await storedContacts())?.friends ?? [];
  return friends.map(({ id }) => id).filter((id) => typeof id === 'string');
}

async function block(uid: string): Promise<BlockingAnswer> {
  const ids = await knownIds();
  try {
    if (addressBook.exists) await sendList(uid, ids);
    await updatePrivacyExtra(uid, { block_unknown: true });
  } catch (error) {
    // The list may have arrived, and the server must not keep it unless strangers are blocked.
    if (addressBook.exists) writePref(listPref(uid), 'clear');
    throw error;
  }
  keep(uid, { blockUnknown: true });
  return { ok: true, noContacts: addressBook.exists && !ids.length };
}

async function unblock(uid: string): Promise<BlockingAnswer> {
  await updatePrivacyExtra(uid, { block_unknown: false });
  keep(uid, { blockUnknown: false });
  if (addressBook.exists && !needsList(uid)) {
    writePref(listPref(uid), 'clear');
    await clearList(uid).catch((error) => logFailure('Clearing the known contacts', error));
  }
  return { ok: true };
}

/** Gives the same hash for the same people in any order. */
function hashOf(ids: readonly string[]): string {
  return `${ids.length}:${textHash([...ids].sort().join(','))}`;
}

async function sendList(uid: string, ids: string[]): Promise<void> {
  await syncKnownContacts(ids);
  writePref(listPref(uid), hashOf(ids));
}

async function clearList(uid: string): Promise<void> {
  await clearKnownContacts();
  writePref(listPref(uid), '');
}

/** Runs after each scan of the address book. A failed upload is repeated after the next scan. */
export async function syncKnownIfNeeded(uid: string, ids: string[]): Promise<void> {
  await runInOrder(async () => {
    // Blocking may have been switched on from another device.
    await refresh(uid);
    if (activeUid() !== uid) return;
    const sent = readPref(listPref(uid), '');
    if (needsList(uid)) {
      if (sent !== hashOf(ids)) await sendList(uid, ids);
    } else if (sent) await clearList(uid);
  }).catch((error) => logFailure('Telling the backend of the contacts', error));
}

let silences = extraOn('silenceUnknown');
onExtras(async () => {
  const uid = activeUid();
  if (silences === extraOn('silenceUnknown')) return;
  silences = !silences;
  if (uid && addressBook.exists) syncKnownIfNeeded(uid, await knownIds());
});

export function usePrivacyExtra() {
  const uid = useSession().user?.id ?? '';
  extras.use((all) => all.get(uid));
  const load = useCallback(() => {
    if (uid) runInOrder(() => refresh(uid)).catch(() => {});
  }, [uid]);
  useEffect(load, [load]);
  useOwnChange('profile', load);
  return {
    extra: extraOf(uid),
    setDefaultTimer: useCallback((secs: number) => setDefaultTimer(uid, secs), [uid]),
    setBlockUnknown: useCallback((on: boolean) => setBlockUnknown(uid, on), [uid]),
  };
}
