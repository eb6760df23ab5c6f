import { inAnHour, momentOf, nextChange, phaseOf, reminderTime } from './events/eventRules';
import { liveState } from './places/liveState';
import { choiceAfterTap, optionsOf, withOption } from './polls/pollRules';

const MINUTE = 60_000;

test('tapping a poll option selects, changes or deselects it', () => {
  expect([choiceAfterTap([], 1, false), choiceAfterTap([1], 2, false), choiceAfterTap([2], 2, false)]).toEqual([
    [1],
    [2],
    [],
  ]);
  expect([choiceAfterTap([2], 10, true), choiceAfterTap([2, 10], 2, true)]).toEqual([[2, 10], [10]]);
});

test('typing in the last field of a poll adds another one, up to twelve, and empty ones are left out', () => {
  expect(withOption(['', ''], 1, ' ')).toHaveLength(2);
  expect(withOption(['', ''], 1, 'Rice')).toEqual(['', 'Rice', '']);
  expect(withOption(Array(12).fill('x'), 11, 'y')).toHaveLength(12);
  expect(optionsOf([' Rice ', '', '  ', 'Fish'])).toEqual(['Rice', 'Fish']);
});

test.each([9, 23])('a new event is suggested for the next full hour, also at %i:40', (hour) => {
  const now = new Date(2025, 2, 1, hour, 40).getTime();
  expect(momentOf(now, inAnHour(now))).toBe(now + 20 * MINUTE);
});

test('an event opens a quarter of an hour before its start and is over three hours after it', () => {
  const at = 1_000 * MINUTE;
  const phases = [-15, -14, -1, 0, 179, 180].map((minutes) => phaseOf(at, at + minutes * MINUTE));
  expect(phases).toEqual(['ahead', 'soon', 'soon', 'running', 'running', 'over']);
  // `nextChange` announces every change of phase.
  let now = at - 60 * MINUTE;
  const seen = [phaseOf(at, now)];
  for (let next = nextChange(at, now); next !== undefined; next = nextChange(at, now)) {
    now = next;
    seen.push(phaseOf(at, now));
  }
  expect(seen).toEqual(['ahead', 'soon', 'running', 'over']);
  // The early reminder says "in 10 minutes", so it never comes later than that.
  expect([reminderTime(at, 0), reminderTime(at, at - 8 * MINUTE)]).toEqual([at - 10 * MINUTE, at]);
});

test('a location is live until its end or until the sender stops it', () => {
  const now = Date.parse('2025-03-01T10:00:00Z');
  const live = { key: 'k', until: now + 30 * MINUTE };
  const row = (updated: number, more = {}) => ({
    message_id: 'm',
    user_id: 'u',
    enc: 'x',
    updated_at: new Date(now - updated).toISOString(),
    until: new Date(now + MINUTE).toISOString(),
    stopped: false,
    ...more,
  });
  expect(liveState(live, undefined, now)).toEqual({ isLive: true, end: live.until });
  expect(liveState(live, row(29_000), now)).toMatchObject({ isLive: true, minutes: 0 });
  expect(liveState(live, row(90_000), now)).toMatchObject({ minutes: 2 });
  expect(liveState(live, row(0, { stopped: true }), now).isLive).toBe(false);
  expect(liveState(live, row(0), now + 2 * MINUTE).isLive).toBe(false);
  expect(liveState(undefined, undefined, now).isLive).toBe(false);
});
