/*
 * Checks the decision to write, wait or end for a single share, from the time left, the last
 * written position and the current one. `nextStep` receives the time as an argument, so no timers
 * or fake clock are needed.
 */
import { nextStep } from './liveSharing';

const NOW = 1_800_000_000_000;
const [here, there] = [
  { lat: 4.05, lng: 9.7 },
  { lat: 4.06, lng: 9.7 },
];
/**
 * Negative seconds give a time in the future, as after a clock was set back.
 */
const ago = (seconds: number, place = here) => ({ place, at: NOW - seconds * 1000 });

test.each([
  ['The first position is sent at once', 60, undefined, here, 'write'],
  ['Sharing ends on time, even without a position', 0, ago(10), undefined, 'end'],
  ['Without a position nothing is sent', 60, undefined, undefined, 'wait'],
  ['A new position is sent soon', 60, ago(10), there, 'write'],
  ['But not for every step', 60, ago(2), there, 'wait'],
  ['An unchanged position is sent less often', 60, ago(50), here, 'wait'],
  ['It is still sent, so that others see that it is current', 60, ago(60), here, 'write'],
  ['A clock that was set back causes no delay', 60, ago(-3600), here, 'write'],
])('%s', (_, left, last, place, step) => {
  expect(nextStep({ token: '', key: '', until: NOW + left * 1000 }, last, place, NOW)).toBe(step);
});
