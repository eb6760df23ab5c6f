/**
 * Small features that whoever uses this phone can switch on and off, whatever the account. Of one of them the backend must
 * know too, because it rings the phone: it is told until it has accepted the present choice for the present account.
 */
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { onNetworkBack } from '@/foundation/timing/networkBack';

/** In the order of the screen that switches them. */
const DEFAULTS = {
  shareIn: true,
  silenceUnknown: false,
  quickActions: true,
  closeFriends: true,
  hideLocked: false,
  shopHours: true,
} as const;
export type Extra = keyof typeof DEFAULTS;
export const EXTRAS = Object.keys(DEFAULTS) as Extra[];

const prefOf = (name: Extra) => `x_${name}`;
/** Storage key of the value that the backend accepted last for an account. */
const toldPref = (uid: string) => `silenceTold.${uid}`;

/** Counts the changes; the values themselves are preferences. */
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
  if (name === 'silenceUnknown') tellSilence();
}

const api = { on: extraOn, set: setExtra };

/** Redraws the screen whenever one of them changes. */
export function useExtras(): typeof api {
  changes.use();
  return api;
}

let isTelling = false;

async function tellSilence(): Promise<void> {
  const uid = activeUid();
  const wanted = readPref(prefOf('silenceUnknown'), '');
  if (isTelling || !uid || !wanted || readPref(toldPref(uid), '') === wanted) return;
  isTelling = true;
  // A call whose answer got lost may have been obeyed all the same.
  writePref(toldPref(uid), '');
  const isTold = await callProcedure('set_silence_unknown_calls', { on_: wanted === '1' }).then(
    () => true,
    () => false,
  );
  isTelling = false;
  if (isTold) writePref(toldPref(uid), wanted);
  // The choice or the account may have changed meanwhile.
  if (isTold || activeUid() !== uid) await tellSilence();
}

onActiveUid(tellSilence);
onNetworkBack(tellSilence);
onPrefsRestored.add('extras', () => {
  emit();
  tellSilence();
});
tellSilence();
