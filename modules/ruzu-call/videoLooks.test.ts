import { framesFor, sizeFor, VIDEO_LOOKS } from './videoLooks';

const [saver, balanced, hd] = VIDEO_LOOKS;

test.each([
  ['landscape', saver, [1920, 1080], [854, 480]],
  ['portrait', balanced, [1080, 1920], [720, 1280]],
  ['an odd shape', saver, [1001, 999], [480, 480]],
  ['small enough', hd, [1920, 1080], undefined],
])('the shorter side of a video decides its size: %s', (_, look, [width, height], expected) => {
  const size = sizeFor(look!, width!, height!);
  expect(size && [size.width, size.height]).toEqual(expected);
});

test('only videos with a high frame rate lose frames', () => {
  expect([24, 30.5, 60].map(framesFor)).toEqual([undefined, undefined, 30]);
});
