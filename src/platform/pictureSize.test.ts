import { pictureSize } from './pictureSize';

test.each<[what: string, args: Parameters<typeof pictureSize>, expected: number[]]>([
  ['a large photo becomes smaller', [4000, 3000, { side: 1600 }], [0, 0, 1600, 1200]],
  ['a small one keeps its size', [1000, 800, { side: 1600 }], [0, 0, 1000, 800]],
  ['a square is cut from the middle', [1080, 1920, { side: 512, square: true }], [0, 420, 512, 512]],
  ['a long thin one keeps a pixel', [9000, 2, { side: 1600 }], [0, 0, 1600, 1]],
])('%s', (_, args, expected) => {
  const { from, width, height } = pictureSize(...args);
  expect([from.x, from.y, width, height]).toEqual(expected);
});
