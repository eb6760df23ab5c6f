/** The hours in which messages arrive without sound. On the phone the native side applies them, also while the app is closed. */
import { RuzuCall } from '@/foundation/phone/companion';
import { readPref, writePref } from '@/foundation/stores/prefs';

/** In whole minutes after local midnight. */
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

/** For each start and each restored backup: the native side may be new, or hold other hours. */
export function applyQuietHours(): void {
  const { on, from, to } = quietHours();
  RuzuCall.setQuietHours(on, from, to);
}

export function setQuietHours(hours: QuietHours): void {
  writePref(PREF, JSON.stringify(hours));
  applyQuietHours();
}

/** Whether notifications are silent now. Only browsers ask, where the running app itself notifies. */
export function isQuietAt(time: Date): boolean {
  const { on, from, to } = quietHours();
  const now = 60 * time.getHours() + time.getMinutes();
  return on && (from <= to ? now >= from && now < to : now >= from || now < to);
}
