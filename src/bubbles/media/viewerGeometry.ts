/** Geometry of the media viewer: how gestures move its pages and the picture on them. All lengths are in points. */

export interface Size {
  width: number;
  height: number;
}

/** `x` and `y` are the distance from the centre of the page to the centre of the picture. */
export type Look = { scale: number; x: number; y: number };

export const NOT_ZOOMED: Look = { scale: 1, x: 0, y: 0 };
export const DOUBLE_TAP_SCALE = 2.5;
const CLOSEST = 6;

const clamp = (value: number, least: number, most: number): number => {
  'worklet';
  return Math.min(most, Math.max(least, value));
};

/** The size at which the whole picture fits its page. */
export function fitToPage(picture: Size, page: Size): Size {
  'worklet';
  if (!(picture.width > 0 && picture.height > 0)) return page;
  const scale = Math.min(page.width / picture.width, page.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

/** Keeps an enlarged picture from leaving a gap at the edges of its page. `whole` is its size at scale 1. */
export function clampToPage({ scale, x, y }: Look, whole: Size, page: Size): Look {
  'worklet';
  const roomX = Math.max(0, (whole.width * scale - page.width) / 2);
  const roomY = Math.max(0, (whole.height * scale - page.height) / 2);
  return { scale, x: clamp(x, -roomX, roomX), y: clamp(y, -roomY, roomY) };
}

/**
 * Changes the scale while the point under the fingers stays in place. Points are relative to the centre of the page.
 */
export function zoomAround(look: Look, scale: number, from: { x: number; y: number }, to = from): Look {
  'worklet';
  const next = clamp(scale, 0.8, CLOSEST);
  const grown = next / look.scale;
  return { scale: next, x: to.x - (from.x - look.x) * grown, y: to.y - (from.y - look.y) * grown };
}

/**
 * The page on which the strip stops, at most one away. `speed` is in points per second, `at` is the strip's position.
 */
export function restingPage(page: number, at: number, speed: number, width: number, count: number): number {
  'worklet';
  const moved = at - page * width;
  const flung = Math.abs(speed) > 400 && Math.abs(moved) > 8 && speed > 0 === moved > 0;
  const step = flung || Math.abs(moved) > width * 0.4 ? Math.sign(moved) : 0;
  return clamp(page + step, 0, count - 1);
}

/** Makes the strip resist when it is dragged beyond the first or the last page. */
export function resistAtEnds(at: number, width: number, count: number): number {
  'worklet';
  const inside = clamp(at, 0, (count - 1) * width);
  return inside + (at - inside) / 3;
}

/** Distance (points) or speed (points per second) of a downward swipe that closes the viewer. */
const FAR = 110;
const FAST = 900;

export function isDismissSwipe({ translationY, velocityY }: { translationY: number; velocityY: number }): boolean {
  'worklet';
  return translationY > FAR || velocityY > FAST;
}
