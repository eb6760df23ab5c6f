/** Whether animations may run. Both the app's own setting and the phone's can turn them off. */
import { device } from '@/platform/device';
import { onPrefsRestored, readPref, writePref } from '../stores/prefs';

const stored = () => readPref('reduceMotion', '0') === '1';
let own = stored();
onPrefsRestored.add('motion', () => {
  own = stored();
});
let system = false;

device.prefersReducedMotion().then(
  (on) => {
    system = on;
  },
  () => {},
);
device.onReducedMotion((on) => {
  system = on;
});

export const reduceMotion = (): boolean => own || system;

/** The app's own setting, without the phone's. */
export const myReduceMotion = (): boolean => own;

/** Takes effect at the next animation. */
export function setReduceMotion(on: boolean): void {
  own = on;
  writePref('reduceMotion', on ? '1' : '0');
}

/** The animation type for a modal window. */
export const motion = <T extends string>(type: T): T | 'none' => (reduceMotion() ? 'none' : type);
