/** Position and size in the window, in points. */
export interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

interface Size {
  width: number;
  height: number;
}

const GAP = 6;
export const EDGE = 12;

const within = (value: number, size: number, room: number) => Math.max(EDGE, Math.min(value, room - size - EDGE));

/**
 * Where a panel opens for the pressed element: below it, or above it if there is no room, and always inside the
 * window. Without a pressed element, the panel is centred.
 */
export function placeNear(pressed: Box | null, panel: Size, room: Size): { left: number; top: number } {
  if (!pressed) return { left: (room.width - panel.width) / 2, top: Math.max(EDGE, (room.height - panel.height) / 2) };
  const { x, y, width, height } = pressed;
  // The panel extends towards the middle of the window.
  const left = x + width / 2 > room.width / 2 ? x + width - panel.width : x;
  const below = y + height + GAP;
  const above = y - GAP - panel.height;
  const top = below + panel.height + EDGE > room.height && above >= EDGE ? above : below;
  return { left: within(left, panel.width, room.width), top: within(top, panel.height, room.height) };
}
