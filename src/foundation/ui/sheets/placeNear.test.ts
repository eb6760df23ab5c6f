/*
 * Checks the place of a panel for buttons near different edges of a window, for no button at all,
 * and for a panel that fits neither above nor below.
 */
import { placeNear } from './placeNear';

const room = { width: 1440, height: 900 };
const panel = { width: 320, height: 400 };
const at = (x: number, y: number) => ({ x, y, width: 40, height: 40 });

test.each([
  ['below a button at the left', at(100, 100), { left: 100, top: 146 }],
  ['towards the middle from one at the right', at(1390, 8), { left: 1108, top: 54 }],
  ['above one at the bottom', at(100, 850), { left: 100, top: 444 }],
  ['in the middle when nothing was pressed', null, { left: 560, top: 250 }],
])('A menu opens %s', (_, pressed, place) => expect(placeNear(pressed, panel, room)).toEqual(place));

// 676 is the window's height minus both edges of 12, so only `top` 12 remains.
test('A high panel stays inside a low window', () => {
  expect(placeNear(at(500, 300), { width: 420, height: 676 }, { width: 1024, height: 700 })).toEqual({
    left: 120,
    top: 12,
  });
});
