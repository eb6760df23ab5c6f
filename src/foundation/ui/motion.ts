/** Whether things may move on the screen: not when the app's own setting or the phone's asks for calm. */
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

/** The app's own setting alone. */
export const myReduceMotion = (): boolean => own;

/** Takes effect at the next animation. */
export function setReduceMotion(on: boolean): void {
  own = on;
  writePref('reduceMotion', on ? '1' : '0');
}

/** The animation that a modal window may use. */
export const motion = <T extends string>(type: T): T | 'none' => (reduceMotion() ? 'none' : type);
