/**
 * The hours in which messages arrive silently. On phones native code applies them, so they also work while the app is
 * closed.
 */
import { RuzuCall } from '@/foundation/phone/companion';
import { readPref, writePref } from '@/foundation/stores/prefs';

/** Times are minutes after local midnight. */
export interface QuietHours {
  on: boolean;
  from: number;
  to: number;
}

const PREF = 'quietHours';
const USUAL: QuietHours = { on: false, from: 1320, to: 420 };

export function quietHours(): QuietHours {
  try {
    const { on, from, to } = JSON.parse(readPref(PREF, ''));
    if (typeof on === 'boolean' && Number.isInteger(from) && Number.isInteger(to)) return { on, from, to };
  } catch {}
  return USUAL;
}

/** Runs at each start and after a restore, when the native side may have no or outdated hours. */
export function applyQuietHours(): void {
  const { on, from, to } = quietHours();
  RuzuCall.setQuietHours(on, from, to);
}

export function setQuietHours(hours: QuietHours): void {
  writePref(PREF, JSON.stringify(hours));
  applyQuietHours();
}

/** Whether notifications are silent at `time`. Only for browsers, where the app itself shows the notifications. */
export function isQuietAt(time: Date): boolean {
  const { on, from, to } = quietHours();
  const now = 60 * time.getHours() + time.getMinutes();
  return on && (from <= to ? now >= from && now < to : now >= from || now < to);
}
