import en from './en';
import { clockOf, clockOptions, dayLabel, isMuted, lastSeenText, shortWhen, toMs } from './times';

const local = (...parts: [number, number, number, number, number]) => new Date(...parts).toISOString();

beforeEach(() => {
  // Half past midnight: an hour ago was yesterday.
  jest.useFakeTimers().setSystemTime(new Date(2026, 4, 20, 0, 30));
});
afterEach(() => jest.useRealTimers());

test('time labels follow the calendar, not the hours that have passed', () => {
  const cases: [string, string, string][] = [
    [local(2026, 4, 20, 0, 5), clockOf(new Date(2026, 4, 20, 0, 5)), 'Today'],
    [local(2026, 4, 19, 23, 50), 'Yesterday', 'Yesterday'],
    [local(2026, 4, 17, 12, 0), 'Sun', '17 May'],
    [local(2026, 4, 14, 0, 31), 'Thu', '14 May'],
    [local(2026, 4, 14, 0, 30), '14 May', '14 May'],
    [local(2024, 4, 17, 12, 0), '17 May', '17 May 2024'],
  ];
  for (const [time, short, day] of cases) {
    expect([shortWhen(time, 'en', 'Yesterday'), dayLabel(time, 'en', 'Today', 'Yesterday')]).toEqual([short, day]);
  }
  expect(dayLabel(local(2026, 4, 17, 12, 0), 'ja', '', '')).toBe('5月17日');
  expect(dayLabel(local(2026, 4, 17, 12, 0), 'ko', '', '')).toBe('5월 17일');
  expect(lastSeenText(local(2024, 4, 17, 12, 0), false, 'en', en)).toBe(en.lastSeenOn('17 May'));
});

test.each(['en', 'ar', 'fr', 'ko'])('the hours after midnight and noon are right in "%s"', (lang) => {
  const hours = (has24: boolean) =>
    [0, 12].map((hour) => {
      const parts = new Intl.DateTimeFormat(lang, clockOptions(has24)).formatToParts(new Date(2026, 4, 20, hour, 5));
      return parts.find(({ type }) => type === 'hour')?.value;
    });
  expect([hours(true), hours(false)]).toEqual([
    ['00', '12'],
    ['12', '12'],
  ]);
});

test('backend times with microseconds are parsed, and other texts are no time', () => {
  expect(toMs('2026-05-20T10:00:00.123999+00:00')).toBe(Date.UTC(2026, 4, 20, 10, 0, 0, 123));
  expect(toMs('soon')).toBeNaN();
  expect([isMuted('soon'), isMuted(null), isMuted('2999-01-01T00:00:00Z')]).toEqual([false, false, true]);
});
