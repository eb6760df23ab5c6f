import type { GestureResponderEvent } from 'react-native';

const SOON_MS = 350;
const NEAR = 24;

let last = { timeStamp: Number.NEGATIVE_INFINITY, clientX: 0, clientY: 0 };

/** Whether this press and the one before it are the two halves of a double tap. */
export function isSecondTap({ nativeEvent }: GestureResponderEvent): boolean {
  // The library reports a press by keyboard without this.
  if (!nativeEvent) return false;
  const { detail, pointerType, timeStamp, clientX, clientY } = nativeEvent as unknown as PointerEvent;
  const before = last;
  last = { timeStamp, clientX, clientY };
  // All browsers count the clicks of a mouse in `detail`, but not all count the taps of a finger.
  if (detail > 1) return true;
  return (
    pointerType === 'touch' &&
    timeStamp - before.timeStamp < SOON_MS &&
    Math.abs(clientX - before.clientX) < NEAR &&
    Math.abs(clientY - before.clientY) < NEAR
  );
}
