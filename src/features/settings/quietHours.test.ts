import { writePref } from '@/foundation/stores/prefs';
import { isQuietAt, quietHours } from './quietHours';

const at = (clock: string) => new Date(`2026-03-01T${clock}`);

test.each([
  [
    'over midnight',
    { on: true, from: 1320, to: 420 },
    { '21:59': false, '22:00': true, '06:59': true, '07:00': false },
  ],
  ['within a day', { on: true, from: 0, to: 300 }, { '23:59': false, '00:00': true, '04:59': true, '05:00': false }],
  ['switched off', { on: false, from: 0, to: 1439 }, { '12:00': false }],
])('Quiet hours %s apply from the start time until just before the end time', (_name, hours, times) => {
  writePref('quietHours', JSON.stringify(hours));
  for (const [clock, isQuiet] of Object.entries(times)) expect([clock, isQuietAt(at(clock))]).toEqual([clock, isQuiet]);
});

test.each(['', 'null', '{"on":true,"from":1320.5,"to":420}', '{"on":1,"from":1,"to":2}'])(
  'An invalid stored value falls back to the defaults: %s',
  (stored) => {
    writePref('quietHours', stored);
    expect(quietHours()).toEqual({ on: false, from: 1320, to: 420 });
  },
);
