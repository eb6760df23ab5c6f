import { nextStep } from './liveSharing';

const NOW = 1_800_000_000_000;
const [here, there] = [
  { lat: 4.05, lng: 9.7 },
  { lat: 4.06, lng: 9.7 },
];
const ago = (seconds: number, place = here) => ({ place, at: NOW - seconds * 1000 });

test.each([
  ['Its first position is told at once', 60, undefined, here, 'write'],
  ['It ends at its time, also while the device does not know where it is', 0, ago(10), undefined, 'end'],
  ['Without a position it waits', 60, undefined, undefined, 'wait'],
  ['Somebody on the way is told again soon', 60, ago(10), there, 'write'],
  ['But not with every step', 60, ago(2), there, 'wait'],
  ['Somebody who stands still is told less often', 60, ago(50), here, 'wait'],
  ['So that others see that it still holds', 60, ago(60), here, 'write'],
  ['A clock that was set back holds nothing up', 60, ago(-3600), here, 'write'],
])('%s', (_, left, last, place, step) => {
  expect(nextStep({ token: '', key: '', until: NOW + left * 1000 }, last, place, NOW)).toBe(step);
});
