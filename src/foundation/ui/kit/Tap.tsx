import { type Ref, useRef } from 'react';
import { type GestureResponderEvent, Pressable, type PressableProps, type View } from 'react-native';
import './focusRing';
import './keys';
import { isSecondTap } from './secondTap';

// The browser shows a press only after 50 ms, unless this is 0. The phone has no delay.
const noPressDelay = { delayPressIn: 0 };

/** The `Tap` that was pressed last. */
let lastPressed: object | null = null;

/** Whether this press is the second half of a double tap whose first half hit another element. */
export function isStray(self: object, event: GestureResponderEvent): boolean {
  if (isSecondTap(event) && lastPressed !== self) return true;
  lastPressed = self;
  return false;
}

/** Called when another screen opens, so that the second half of a double tap does not open it again. */
export function forgetPress(): void {
  lastPressed = null;
}

/**
 * The base of everything in the app that can be tapped: a `Pressable` that reacts within a frame and shows the
 * keyboard focus. It ignores the second half of a double tap if this element has only just appeared under the finger.
 */
export function Tap({ onPress, ...props }: PressableProps & { ref?: Ref<View> }) {
  const self = useRef(null);
  const press = (event: GestureResponderEvent) => {
    if (!isStray(self, event)) onPress?.(event);
  };
  const { 'aria-pressed': isPressed } = props as { 'aria-pressed'?: boolean };
  return (
    <Pressable
      {...noPressDelay}
      // Screen readers on phones know only selected buttons. Browsers use `aria-pressed`.
      accessibilityState={isPressed === undefined ? undefined : { selected: isPressed }}
      {...props}
      onPress={onPress && press}
    />
  );
}
