/** Touch handlers for a button that is held down. A list around the button can't take over the gesture. */
import { type GestureResponderEvent, PanResponder, type ViewStyle } from 'react-native';
import { layoutDirection } from '@/platform/layoutDirection';

export interface Hold {
  press(now: number): void;
  /** Distance of the finger from its start: towards the start of the row, and up. */
  slide?(back: number, up: number): void;
  release(now: number): void;
  /** The system interrupted the gesture. */
  letGo(): void;
  /** Pressed without a finger, by a keyboard or a screen reader. */
  activate(): void;
}

/** Keyboards and screen readers fire only a click in the browser, without a press and a release. */
const isWithoutFinger = ({ nativeEvent }: GestureResponderEvent) =>
  (nativeEvent as unknown as Partial<MouseEvent>).detail === 0;

export const holdHandlers = ({ press, slide, release, letGo, activate }: Hold) => ({
  ...PanResponder.create({
    onStartShouldSetPanResponder: () => true,
    onPanResponderTerminationRequest: () => false,
    onPanResponderGrant: () => press(Date.now()),
    onPanResponderMove: (_, { dx, dy }) => slide?.(layoutDirection.isRightToLeft() ? dx : -dx, -dy),
    onPanResponderRelease: () => release(Date.now()),
    onPanResponderTerminate: letGo,
  }).panHandlers,
  onClick: (event: GestureResponderEvent) => isWithoutFinger(event) && activate(),
});

/** Without these styles, the browser would scroll the page, select text or open its menu. */
export const heldStyle = { touchAction: 'none', userSelect: 'none', WebkitTouchCallout: 'none' } as ViewStyle;
