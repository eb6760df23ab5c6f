/** Remembers the bubble whose menu was asked for last, so that the menu can open around it. */
import type { View } from 'react-native';
import { setHidden } from './setHidden';
import type { BubbleProps } from './slots';

/** In the window, in points. */
export interface Place {
  x: number;
  y: number;
  width: number;
  height: number;
}

let held: { bubble: BubbleProps; row: View | null } | undefined;

export function noteHeld(bubble: BubbleProps, row: View | null): void {
  held = { bubble, row };
}

/** The bubble as it was drawn, if it is the one of this message. */
export const heldBubble = (messageId: string): BubbleProps | undefined =>
  held?.bubble.message.id === messageId ? held.bubble : undefined;

/** Where its row lies; `take` is not called for one that is gone. */
export function measureHeld(take: (place: Place) => void): void {
  // `measureInWindow` leaves out the phone's status bar, below which the app begins.
  held?.row?.measure((_x, _y, width, height, x, y) => take({ x, y, width, height }));
}

/** For as long as a copy of the bubble stands in for it; returns the way to show it again. */
export function hideHeld(): () => void {
  const row = held?.row;
  if (!row) return () => {};
  setHidden(row, true);
  return () => setHidden(row, false);
}
