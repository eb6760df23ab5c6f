import { RING_RADIUS, ringDashes } from './ringDashes';

const ROUND = 2 * Math.PI * RING_RADIUS;

/** Start and end of each dash, in percent of the ring. */
function lines(pattern: number[] = []) {
  let at = 0;
  const found: string[] = [];
  for (const [index, length] of pattern.entries()) {
    const place = (value: number) => Math.round((100 * value) / ROUND);
    if (index % 2 === 0 && length > 0) found.push(`${place(at)}-${place(at + length)}`);
    at += length;
  }
  return found.join(' ');
}

test.each([
  [1, 0, '', '0-100'],
  [1, 1, '0-100', ''],
  [3, 1, '0-31', '33-64 67-98'],
  [3, 3, '0-31 33-64 67-98', ''],
  [50, 49, expect.stringMatching(/^0-2 2-4 .* 96-98$/), '98-100'],
])('a ring of %i statuses, %i of them seen', (count, seen, old, fresh) => {
  const dashes = ringDashes(count, seen);
  expect([lines(dashes.seen), lines(dashes.fresh)]).toEqual([old, fresh]);
});
