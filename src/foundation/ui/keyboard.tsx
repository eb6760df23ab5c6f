/**
 * The phone's keyboard covers the app's windows, which reach from edge to edge and keep their height. These
 * components make room for the keyboard and move along with it.
 */
import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { StyleSheet, View } from 'react-native';
import {
  KeyboardAvoidingView,
  useKeyboardState,
  useReanimatedKeyboardAnimation,
} from 'react-native-keyboard-controller';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { reduceMotion } from './motion';
import { colors } from './theme';

/** Wraps the whole app and tracks the keyboard for the other components. */
export { KeyboardProvider } from 'react-native-keyboard-controller';

export interface KeyboardRoomProps {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Ends its content where the keyboard begins. `style` can't have a bottom padding. */
export function KeyboardRoom({ style, children }: KeyboardRoomProps) {
  return (
    <KeyboardAvoidingView behavior="padding" style={style}>
      {children}
    </KeyboardAvoidingView>
  );
}

const OPENING = { duration: 200 };

/**
 * The bottom of a screen that ends above the system's navigation bar. It is as high as the keyboard or the panel in
 * its place, whichever is higher, so nothing above it moves when one replaces the other.
 */
export function KeyboardPlace({ children }: { children?: ReactNode }) {
  const { height: keyboard } = useReanimatedKeyboardAnimation();
  const { bottom } = useSafeAreaInsets();
  const content = useSharedValue(0);
  const style = useAnimatedStyle(() => ({ height: Math.max(0, -keyboard.value - bottom, content.value) }), [bottom]);
  return (
    <Animated.View style={[styles.place, style]}>
      <View
        style={styles.content}
        onLayout={({ nativeEvent: { layout } }) => {
          content.value = Math.max(content.value, -keyboard.value - bottom);
          content.value = reduceMotion() ? layout.height : withTiming(layout.height, OPENING);
        }}
      >
        {children}
      </View>
    </Animated.View>
  );
}

/** Stands below a text field inside a `KeyboardPlace`, which the keyboard would cover otherwise. */
export function KeyboardGap() {
  const keyboard = useKeyboardState(({ height }) => height);
  const { bottom } = useSafeAreaInsets();
  return <View style={{ height: Math.max(0, keyboard - bottom) }} />;
}

const styles = StyleSheet.create({
  place: { overflow: 'hidden', backgroundColor: colors.surface },
  content: { position: 'absolute', top: 0, start: 0, end: 0 },
});
