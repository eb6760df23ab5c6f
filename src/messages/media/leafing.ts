/** The rules by which fingers move the pages of the viewer and what is on them. Sizes and ways in points. */

export interface Size {
  width: number;
  height: number;
}

/** `x` and `y`: how far the middle of the picture lies from the middle of the page. */
export type Look = { scale: number; x: number; y: number };

export const WHOLE: Look = { scale: 1, x: 0, y: 0 };
export const CLOSE = 2.5;
const CLOSEST = 6;

const clamp = (value: number, least: number, most: number): number => {
  'worklet';
  return Math.min(most, Math.max(least, value));
};

/** The picture as it stands on its page, whole. */
export function fitted(picture: Size, page: Size): Size {
  'worklet';
  if (!(picture.width > 0 && picture.height > 0)) return page;
  const scale = Math.min(page.width / picture.width, page.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

/** Keeps the edges of an enlarged picture at the edges of its page. `whole`: its size at scale 1. */
export function within({ scale, x, y }: Look, whole: Size, page: Size): Look {
  'worklet';
  const roomX = Math.max(0, (whole.width * scale - page.width) / 2);
  const roomY = Math.max(0, (whole.height * scale - page.height) / 2);
  return { scale, x: clamp(x, -roomX, roomX), y: clamp(y, -roomY, roomY) };
}

/** Another scale, while what lay under the fingers stays under them. The points are counted from the middle. */
export function zoomed(look: Look, scale: number, from: { x: number; y: number }, to = from): Look {
  'worklet';
  const next = clamp(scale, 0.8, CLOSEST);
  const grown = next / look.scale;
  return { scale: next, x: to.x - (from.x - look.x) * grown, y: to.y - (from.y - look.y) * grown };
}

/** The page on which the strip comes to rest: at most one further. `speed` in points a second, `at` as the strip lies. */
export function restingPage(page: number, at: number, speed: number, width: number, count: number): number {
  'worklet';
  const moved = at - page * width;
  const flung = Math.abs(speed) > 400 && Math.abs(moved) > 8 && speed > 0 === moved > 0;
  const step = flung || Math.abs(moved) > width * 0.4 ? Math.sign(moved) : 0;
  return clamp(page + step, 0, count - 1);
}

/** Beyond the first and the last page the strip follows the finger only a little. */
export function heldAtEnds(at: number, width: number, count: number): number {
  'worklet';
  const inside = clamp(at, 0, (count - 1) * width);
  return inside + (at - inside) / 3;
}

/** How far or how fast (points, points per second) a finger pulls a page down to put it away. */
const FAR = 110;
const FAST = 900;

export function isPutAway({ translationY, velocityY }: { translationY: number; velocityY: number }): boolean {
  'worklet';
  return translationY > FAR || velocityY > FAST;
}
