import { useRef } from 'react';
import { type GestureResponderEvent, Pressable, type PressableProps } from 'react-native';
import './focusRing';
import { isSecondTap } from './secondTap';

// The browser waits 50 ms before it shows a press unless told otherwise; the phone never waits.
const atOnce = { delayPressIn: 0 };

/** The one that was pressed last. */
let pressed: object | null = null;

/** Whether this press is the second half of a double tap whose first half met something else. */
export function isStray(self: object, event: GestureResponderEvent): boolean {
  if (isSecondTap(event) && pressed !== self) return true;
  pressed = self;
  return false;
}

/** Called when another screen opens: the second half of a double tap must not open it once more. */
export function forgetPress(): void {
  pressed = null;
}

/**
 * The one thing in the app that can be tapped: a `Pressable` that answers within a frame and shows keyboard focus. Whoever taps
 * twice means what was there at first, so the second tap does nothing to what has come under the finger since.
 */
export function Tap({ onPress, ...props }: PressableProps) {
  const self = useRef(null);
  const press = (event: GestureResponderEvent) => {
    if (!isStray(self, event)) onPress?.(event);
  };
  const { 'aria-pressed': isPressed } = props as { 'aria-pressed'?: boolean };
  return (
    <Pressable
      {...atOnce}
      // Screen readers on phones know no pressed buttons, only selected ones; browsers look at the other.
      accessibilityState={isPressed === undefined ? undefined : { selected: isPressed }}
      {...props}
      onPress={onPress && press}
    />
  );
}
