import { Pressable, type PressableProps } from 'react-native';
import './focusRing';

// The browser waits 50 ms before it shows a press unless told otherwise; the phone never waits.
const atOnce = { delayPressIn: 0 };

/** The one thing in the app that can be tapped: a `Pressable` that answers within a frame and shows keyboard focus. */
export function Tap(props: PressableProps) {
  return <Pressable {...atOnce} {...props} />;
}
