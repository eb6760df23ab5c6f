/** Choices that the theme reads once, when the app starts: a new one shows after a restart. */
import { showAlert } from '@/foundation/alerts';
import { flushPrefs, writePref } from '@/foundation/prefs';
import type { Dictionary } from '@/i18n/en';
import { layoutDirection } from '@/platform/layoutDirection';

/** `atStart` is the value that the running app was drawn with: going back to it needs no restart. */
export function saveStartChoice(name: string, value: string, atStart: string, t: Dictionary): void {
  writePref(name, value);
  if (value === atStart) return;
  // On the disk before any restart.
  flushPrefs();
  const restart = () => {
    flushPrefs();
    layoutDirection.reloadApp().catch(() => showAlert('', t.restartManually));
  };
  showAlert(t.restartTitle, t.restartBody, [
    { text: t.later, style: 'cancel' },
    { text: t.restartNow, onPress: restart },
  ]);
}
