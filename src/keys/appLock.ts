/**
 * The app lock: after some time away, the phone's owner shows that it is them before anything of the app can be seen. Owns
 * when that is needed; `AppLockGate` covers the app.
 */
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';
import { phoneLock } from '@/platform/phoneLock';

export interface AppLockSettings {
  on: boolean;
  /** Seconds that one may be away. */
  after: string;
}

export const appLockOn = (): boolean => phoneLock.exists && readPref('appLock', '0') === '1';
export const appLockAfter = (): string => readPref('appLockAfter', '60');

const now = (): AppLockSettings => ({ on: appLockOn(), after: appLockAfter() });
const settings = createStore(now());
export const useAppLockSettings = (): AppLockSettings => settings.use();
onPrefsRestored.add('appLock', () => settings.set(now()));

export function setAppLock(on: boolean, after?: string): void {
  writePref('appLock', on ? '1' : '0');
  if (after) writePref('appLockAfter', after);
  settings.set(now());
}

export const canUseBiometrics = (): Promise<boolean> => phoneLock.canAsk();

// Being away --------------------------------------------------------------------------------------------------------

/** A person who thinks better of it closes the phone's question sooner. */
const QUESTION_MS = 60_000;

interface Absence {
  ms: number;
  /** A system dialog, such as a permission request, covered the app: the user didn't leave it. */
  forQuestion: boolean;
}

export const mustLock = ({ on, after }: AppLockSettings, { ms, forQuestion }: Absence): boolean =>
  on && ms >= Math.max((Number(after) || 0) * 1000, forQuestion ? QUESTION_MS : 0);

const locked = createStore(false);
export const useAppLocked = (): boolean => locked.use();

let away: { since: number; forQuestion: boolean } | null = null;
let questions = 0;

function cameBack(): void {
  if (!away || questions > 0) return;
  const absence = { ms: Date.now() - away.since, forQuestion: away.forQuestion };
  away = null;
  if (mustLock(now(), absence)) locked.set(true);
}

/** Asks for a fingerprint, a face, or the phone's PIN, pattern or password. */
export async function unlockWithPhone(prompt: string, cancel: string): Promise<boolean> {
  questions += 1;
  const isOwner = await phoneLock.ask(prompt, cancel).catch(() => false);
  questions -= 1;
  // Some phones ask on a screen of their own: the app comes back from it a moment before or after the answer.
  if (isOwner) away = null;
  else if (appState.appPhase() === 'active') cameBack();
  return isOwner;
}

/** Opens the app to its owner. Asks once at a time. */
export async function unlockApp(prompt: string, cancel: string): Promise<void> {
  if (questions === 0 && (await unlockWithPhone(prompt, cancel))) locked.set(false);
}

/** Locks what is opened anew, and then whenever somebody was away for too long, until the returned function is called. */
export function watchAppLock(): () => void {
  away = null;
  locked.set(appLockOn());
  const stop = appState.onAppPhase((phase) => {
    if (phase === 'background') away = { since: Date.now(), forQuestion: questions > 0 };
    else if (phase === 'active') cameBack();
  });
  return () => {
    stop();
    locked.set(false);
  };
}
