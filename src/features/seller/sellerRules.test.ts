import { autoConfigOf, autoFormOf, hasBadHours } from './autoReplies/autoForm';
import { parseShopsView } from './directory/shopsView';
import { PLAN_TERMS, termSaving } from './plans/planPrices';

test('invalid fields of the stored shop view fall back to their defaults', () => {
  const usual = { layout: 'list', cols: 3, count: 3 };
  for (const [stored, expected] of [
    ['', usual],
    ['null', usual],
    ['[1]', usual],
    ['{"layout":"row","cols":4,"count":12}', { layout: 'row', cols: 3, count: 12 }],
    ['{"layout":"grid","cols":"2","count":5}', { layout: 'grid', cols: 3, count: 3 }],
    ['{"layout":"grid","cols":2,"count":6}', { layout: 'grid', cols: 2, count: 6 }],
  ] as const)
    expect([stored, parseShopsView(stored)]).toEqual([stored, expected]);
});

test('a term shows its saving compared with monthly payment, if any', () => {
  const savings = (prices: Parameters<typeof termSaving>[0]) => PLAN_TERMS.map((term) => termSaving(prices, term));
  expect(savings({ monthly: 100, quarterly: 270, semiannual: 700, yearly: 1194 })).toEqual([0, 10, 0, 1]);
  expect(savings({ quarterly: 270, yearly: 900 })).toEqual([0, 0, 0, 0]);
});

test('auto replies keep their texts while they are off, but opening hours only while they are on', () => {
  const usual = { greeting: 'Hello', away: 'Closed' };
  const clock = { tz: 60, zone: 'Africa/Douala' };
  const empty = autoFormOf(undefined);
  expect(autoConfigOf({ ...empty, greets: true, awayText: ' Back\nat 8 ' }, usual, clock)).toEqual({
    greet: { on: true, text: 'Hello' },
    away: { on: false, text: 'Back\nat 8' },
  });
  const shop = { ...empty, isAway: true, hasHours: true, days: [5, 0, 1], close: '23:59' };
  const stored = autoConfigOf(shop, usual, clock);
  expect(stored).toMatchObject({ days: [0, 1, 5], open: '08:00', close: '23:59', ...clock });
  expect(autoFormOf(stored)).toEqual({ ...shop, greeting: 'Hello', awayText: 'Closed', days: [0, 1, 5] });

  for (const [changes, isBad] of [
    [{}, false],
    [{ open: '8:00' }, true],
    [{ close: '24:00' }, true],
    [{ close: '08:00' }, true],
    [{ days: [] }, true],
    [{ open: '8:00', isAway: false }, false],
    [{ open: '8:00', hasHours: false }, false],
  ] as const)
    expect([changes, hasBadHours({ ...shop, ...changes })]).toEqual([changes, isBad]);
  // Invalid stored times are replaced by the defaults.
  expect(autoFormOf({ days: [3], open: '8:00', close: '12:00' })).toMatchObject({ open: '08:00', close: '12:00' });
});
