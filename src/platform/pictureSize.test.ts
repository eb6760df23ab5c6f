import { pictureSize } from './pictureSize';

test.each<[what: string, args: Parameters<typeof pictureSize>, expected: number[]]>([
  ['a large photo becomes smaller', [4000, 3000, { side: 1600 }], [0, 0, 1600, 1200]],
  ['a small one keeps its size', [1000, 800, { side: 1600 }], [0, 0, 1000, 800]],
  ['a square is cut from the middle', [1080, 1920, { side: 512, square: true }], [0, 420, 512, 512]],
  ['a part is cut out', [1000, 600, { part: { x: 0.25, y: 0.5, width: 0.5, height: 0.5 } }], [250, 300, 500, 300]],
  ['a part ends where the picture does', [3, 3, { part: { x: 0.5, y: 0.9, width: 0.5, height: 0.1 } }], [2, 2, 1, 1]],
  ['a long thin one keeps a pixel', [9000, 2, { side: 1600 }], [0, 0, 1600, 1]],
])('%s', (_, args, expected) => {
  const { from, width, height } = pictureSize(...args);
  expect([from.x, from.y, width, height]).toEqual(expected);
});
