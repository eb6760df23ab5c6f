/**
 * Small optional features. Their switches belong to the phone, not to an account. The backend needs one of them,
 * `silenceUnknown`, to decide whether a call rings, so it is sent until the backend has accepted it for the current
 * account.
 */
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { hasLockedChats } from '@/keys/lockedChats';
import { addressBook } from '@/platform/addressBook';

/** In the order of the settings screen. */
const DEFAULTS = {
  shareIn: true,
  silenceUnknown: false,
  quickActions: true,
  closeFriends: true,
  hideLocked: false,
  shopHours: true,
} as const;
export type Extra = keyof typeof DEFAULTS;
/**
 * A browser has no share menu and no menu of the app's icon. The backend takes everybody outside the address book for
 * unknown, and a browser has no address book either.
 */
const PHONE_ONLY: readonly Extra[] = ['shareIn', 'silenceUnknown', 'quickActions'];

/** Whether this device has what the switch is about. Browsers can't lock chats, but a restored backup may bring some. */
export const extraExists = (name: Extra): boolean =>
  addressBook.exists || (name === 'hideLocked' ? hasLockedChats() : !PHONE_ONLY.includes(name));
export const EXTRAS = Object.keys(DEFAULTS) as Extra[];

const prefOf = (name: Extra) => `x_${name}`;
/** Storage key of the value that the backend accepted last for an account. */
const syncedPref = (uid: string) => `silenceTold.${uid}`;

/** Counts changes, to notify listeners. The values themselves are preferences. */
const changes = createStore(0);
const emit = () => changes.set((count) => count + 1);
export const onExtras = changes.subscribe;

export function extraOn(name: Extra): boolean {
  const value = readPref(prefOf(name), '');
  return value === '' ? DEFAULTS[name] : value === '1';
}

export function setExtra(name: Extra, on: boolean): void {
  writePref(prefOf(name), on ? '1' : '0');
  emit();
  if (name === 'silenceUnknown') syncSilenceUnknown();
}

const api = { on: extraOn, set: setExtra };

/** Rerenders the screen whenever a switch changes. */
export function useExtras(): typeof api {
  changes.use();
  return api;
}

let isSyncing = false;

async function syncSilenceUnknown(): Promise<void> {
  const uid = activeUid();
  const wanted = readPref(prefOf('silenceUnknown'), '');
  if (!addressBook.exists || isSyncing || !uid || !wanted || readPref(syncedPref(uid), '') === wanted) return;
  isSyncing = true;
  // Cleared before the request, which may change the setting on the backend even if its response is lost.
  writePref(syncedPref(uid), '');
  const isSynced = await callProcedure('set_silence_unknown_calls', { on_: wanted === '1' }).then(
    () => true,
    () => false,
  );
  isSyncing = false;
  if (isSynced) writePref(syncedPref(uid), wanted);
  // The choice or the account may have changed meanwhile.
  if (isSynced || activeUid() !== uid) await syncSilenceUnknown();
}

onActiveUid(syncSilenceUnknown);
onNetworkBack(syncSilenceUnknown);
onPrefsRestored.add('extras', () => {
  emit();
  syncSilenceUnknown();
});
syncSilenceUnknown();
