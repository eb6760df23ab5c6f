import { startAround, trimWindow } from './trimWindow';

const MINUTE = 60_000;

test.each<[what: string, durationMs: number, place: number, expected: [start: number, length: number]]>([
  ['in the middle', 3 * MINUTE, 0.5, [MINUTE, MINUTE]],
  ['at the start', 3 * MINUTE, 0, [0, MINUTE]],
  ['at the end', 3 * MINUTE, 1, [2 * MINUTE, MINUTE]],
  ['of a video that is short enough', 20_000, 0.9, [0, 20_000]],
  ['of a video of unknown length', 0, 0.5, [0, 1000]],
])('the selection around a touch %s', (_, durationMs, place, [start, length]) => {
  const window = trimWindow(durationMs, MINUTE);
  expect([startAround(window, place), window.length]).toEqual([start, length]);
});
