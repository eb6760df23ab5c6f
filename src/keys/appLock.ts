/**
 * The app lock: after some time away, the user must unlock the app with the phone's screen lock. This file decides when
 * that is due; `AppLockGate` shows the lock screen.
 */
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';
import { phoneLock } from '@/platform/phoneLock';

interface AppLockSettings {
  on: boolean;
  /** Seconds that the user may be away before the app locks. */
  after: string;
}

export const appLockOn = (): boolean => phoneLock.exists && readPref('appLock', '0') === '1';
const appLockAfter = (): string => readPref('appLockAfter', '60');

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

/**
 * A system dialog locks the app only if it covered the app for longer than this: nobody needs a minute to answer it.
 */
const PROMPT_MS = 60_000;

interface Absence {
  ms: number;
  /** A system dialog, such as a permission request, covered the app: the user didn't leave it. */
  forQuestion: boolean;
}

export const mustLock = ({ on, after }: AppLockSettings, { ms, forQuestion }: Absence): boolean =>
  on && ms >= Math.max((Number(after) || 0) * 1000, forQuestion ? PROMPT_MS : 0);

const locked = createStore(false);
export const appLocked = locked.get;
export const useAppLocked = (): boolean => locked.use();

let away: { since: number; forQuestion: boolean } | null = null;
let openPrompts = 0;

function onReturn(): void {
  if (!away || openPrompts > 0) return;
  const absence = { ms: Date.now() - away.since, forQuestion: away.forQuestion };
  away = null;
  if (mustLock(now(), absence)) locked.set(true);
}

/** Asks for a fingerprint, a face, or the phone's PIN, pattern or password. */
export async function unlockWithPhone(prompt: string, cancel: string): Promise<boolean> {
  openPrompts += 1;
  const isOwner = await phoneLock.ask(prompt, cancel).catch(() => false);
  openPrompts -= 1;
  // Some phones show the prompt on a separate screen, so the app becomes active shortly before or after the result.
  if (isOwner) away = null;
  else if (appState.appPhase() === 'active') onReturn();
  return isOwner;
}

/** Unlocks the app after a successful prompt. Does nothing while another prompt is open. */
export async function unlockApp(prompt: string, cancel: string): Promise<void> {
  if (openPrompts === 0 && (await unlockWithPhone(prompt, cancel))) locked.set(false);
}

/** Locks the app at the start, and again after each absence that is too long, until the returned function is called. */
export function watchAppLock(): () => void {
  away = null;
  locked.set(appLockOn());
  const stop = appState.onAppPhase((phase) => {
    if (phase === 'background') away = { since: Date.now(), forQuestion: openPrompts > 0 };
    else if (phase === 'active') onReturn();
  });
  return () => {
    stop();
    locked.set(false);
  };
}
