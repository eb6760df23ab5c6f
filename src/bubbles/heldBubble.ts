/** Remembers the bubble whose menu was opened last, so that the menu can open around it. */
import type { View } from 'react-native';
import { setHidden } from './setHidden';
import type { BubbleProps } from './slots';

/** Position in the window, in points. */
export interface Place {
  x: number;
  y: number;
  width: number;
  height: number;
}

let held: { bubble: BubbleProps; row: View | null } | undefined;

export function rememberBubble(bubble: BubbleProps, row: View | null): void {
  held = { bubble, row };
}

/** The props of the remembered bubble, if it shows this message. */
export const heldBubble = (messageId: string): BubbleProps | undefined =>
  held?.bubble.message.id === messageId ? held.bubble : undefined;

/** Measures the row of the remembered bubble. `take` is not called if the row is gone. */
export function measureHeld(take: (place: Place) => void): void {
  // `measureInWindow` leaves out the phone's status bar, which would shift the menu.
  held?.row?.measure((_x, _y, width, height, x, y) => take({ x, y, width, height }));
}

/** Hides the original while the menu shows a copy of the bubble. Returns a function that shows it again. */
export function hideHeld(): () => void {
  const row = held?.row;
  if (!row) return () => {};
  setHidden(row, true);
  return () => setHidden(row, false);
}
