/**
 * The phone's keyboard lies over the windows of the app, which reach from edge to edge and stay as high as they are. These
 * make room for it and move along with it.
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

/** Stands around the whole app and follows the keyboard for the others. */
export { KeyboardProvider } from 'react-native-keyboard-controller';

export interface KeyboardRoomProps {
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}

/** Its content ends where the keyboard begins. It has no padding of its own at the foot. */
export function KeyboardRoom({ style, children }: KeyboardRoomProps) {
  return (
    <KeyboardAvoidingView behavior="padding" style={style}>
      {children}
    </KeyboardAvoidingView>
  );
}

const OPENING = { duration: 200 };

/**
 * The foot of a screen that ends above the system's own bar: as high as the keyboard or as what stands in the keyboard's place,
 * whichever is higher. So nothing above it moves when one gives way to the other.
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

/** For a text field inside a `KeyboardPlace`: stands below it while somebody types, or the keyboard would lie over it. */
export function KeyboardGap() {
  const keyboard = useKeyboardState(({ height }) => height);
  const { bottom } = useSafeAreaInsets();
  return <View style={{ height: Math.max(0, keyboard - bottom) }} />;
}

const styles = StyleSheet.create({
  place: { overflow: 'hidden', backgroundColor: colors.surface },
  content: { position: 'absolute', top: 0, start: 0, end: 0 },
});
