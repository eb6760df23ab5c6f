import { parseLog, waitFor, withRequest } from './codeRequests';

const NOW = 1_800_000_000_000;
const ago = (...seconds: number[]) => seconds.map((second) => NOW - second * 1000);

test.each([
  ['no code was requested', [], 0, null],
  ['the last of four was 20 s ago', ago(3000, 2000, 1000, 20), 40, 'cooldown'],
  ['the first of five requests will be an hour old in 30 s', ago(3570, 3000, 2000, 1000, 600), 30, 'hourly'],
  ['the hour is nearly over: never 0 s while the limit applies', ago(3599.6, 3000, 2000, 1000, 600), 1, 'hourly'],
  ['five, but the first is an hour old', ago(3600, 3000, 2000, 1000, 600), 0, null],
  ['the cooldown ends at this moment', ago(60), 0, null],
  ['the clock was set back by 30 s', ago(-30), 90, 'cooldown'],
  ['the clock was set back by two minutes: no endless lock', ago(-120), 0, null],
])('Wait for a code when %s', (_, times, seconds, why) => {
  expect(waitFor(times, NOW)).toEqual({ seconds, why });
});

test('A request is logged for its number, and old requests of all numbers are removed', () => {
  const log = { '+1': ago(4000), '+2': ago(4000, 5), '+3': ago(-120) };
  expect(withRequest(log, '+2', NOW)).toEqual({ '+2': ago(5, 0), '+3': ago(-120) });
});

test.each(['', 'no json', '[1]', 'null', '{"+2":5,"+1":["x",7,null]}'])(
  'A damaged log (%s) locks nobody out',
  (text) => {
    expect(Object.values(parseLog(text)).flat()).toEqual(text.includes('7') ? [7] : []);
  },
);
