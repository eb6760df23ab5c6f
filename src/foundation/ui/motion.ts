/** Whether things may move on the screen: not when the app's own setting or the phone's asks for calm. */
import { device } from '@/platform/device';
import { readPref, writePref } from '../stores/prefs';

let own = readPref('reduceMotion', '0') === '1';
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
