import type { GestureResponderEvent } from 'react-native';

const SOON_MS = 350;
const NEAR = 24;

let last = { timestamp: Number.NEGATIVE_INFINITY, pageX: 0, pageY: 0 };

/** Whether this press and the one before it are the two halves of a double tap. */
export function isSecondTap({ nativeEvent }: GestureResponderEvent): boolean {
  const { timestamp, pageX, pageY } = nativeEvent;
  const before = last;
  last = { timestamp, pageX, pageY };
  return (
    timestamp - before.timestamp < SOON_MS &&
    Math.abs(pageX - before.pageX) < NEAR &&
    Math.abs(pageY - before.pageY) < NEAR
  );
}
