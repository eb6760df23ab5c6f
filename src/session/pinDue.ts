/**
 * The check of the two-step PIN: whether it is due now, which each start of the app decides again, and when the account
 * last passed it on this device.
 */
import { activeUid } from '@/foundation/stores/account';
import { readPref, removePref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';

const due = createStore(false);

export const pinDue = due.get;
export const setPinDue = (value: boolean) => due.set(value);
export const usePinDue = () => due.use();

const prefOf = (uid: string) => `pinOk.${uid}`;
/** Counts the checks, to rerender what waits for the first one. */
const checks = createStore(0);

/** 0 if the account has never passed the check here. */
export const pinPassedAt = (uid: string): number => Number(readPref(prefOf(uid), '')) || 0;

/** Whether somebody could be using this device who doesn't know the account's PIN. */
export const isPinOpen = (): boolean => {
  const uid = activeUid();
  return due.get() || (uid !== null && !pinPassedAt(uid));
};

/** The user entered the PIN. */
export const notePinPassed = (uid: string): void => noteCheck(uid, Date.now());

/** The account has no PIN. The next start looks again, because another device may set one. */
export const noteNoPin = (uid: string): void => noteCheck(uid, 1);

function noteCheck(uid: string, passedAt: number): void {
  writePref(prefOf(uid), String(passedAt));
  checks.set((count) => count + 1);
  due.set(false);
}

/** The account has left this device. Whoever signs in again may only have the phone, but not the PIN. */
export function forgetPinCheck(uid: string | null): void {
  if (uid) removePref(prefOf(uid));
  due.set(false);
}

/** Whether the backend has yet to tell, for the first time on this device, if the account has a PIN. */
export const usePinUnknown = (uid: string | undefined): boolean =>
  checks.use(() => uid !== undefined && pinPassedAt(uid) === 0);
