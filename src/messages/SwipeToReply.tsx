import * as Haptics from 'expo-haptics';
import { type ReactNode, type Ref, useRef, useState } from 'react';
import { PanResponder, StyleSheet, View, type ViewProps } from 'react-native';
import Animated, {
  interpolate,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSpring,
} from 'react-native-reanimated';
import { Icon } from '@/foundation/icons/Icon';
import { colors } from '@/foundation/theme';

/** How far the row must move to count as a reply, and how far it follows the finger. */
const FAR = 64;
const FURTHEST = 96;
const BACK = { stiffness: 342, damping: 27.5, mass: 1 };

/** Up and down belongs to the list. */
export const isSideways = (dx: number, dy: number): boolean => Math.abs(dx) > 14 && Math.abs(dx) > 2.2 * Math.abs(dy);

export const offsetOf = (dx: number): number => Math.max(-FURTHEST, Math.min(FURTHEST, 0.85 * dx));

export interface SwipeToReplyProps extends ViewProps {
  ref?: Ref<View>;
  enabled: boolean;
  onReply?: () => void;
  children: ReactNode;
}

/** A row that can be pulled to either side to answer it. */
export function SwipeToReply({ enabled, onReply, children, ...row }: SwipeToReplyProps) {
  const offset = useSharedValue(0);
  const [moved, setMoved] = useState(false);
  // Made once, so the gesture reads what holds now.
  const now = useRef({ enabled, onReply });
  now.current = { enabled, onReply };
  const gesture = useRef<ReturnType<typeof PanResponder.create>>(null);
  gesture.current ??= makeGesture(offset, now, () => setMoved(true));
  const sliding = useAnimatedStyle(() => ({ transform: [{ translateX: offset.value }] }));
  return (
    <View {...row} {...gesture.current.panHandlers}>
      {moved && (
        <>
          <ReplySign offset={offset} side="left" />
          <ReplySign offset={offset} side="right" />
        </>
      )}
      <Animated.View style={sliding}>{children}</Animated.View>
    </View>
  );
}

function makeGesture(
  offset: SharedValue<number>,
  now: { readonly current: Pick<SwipeToReplyProps, 'enabled' | 'onReply'> },
  onStart: () => void,
) {
  let reached = false;
  /** The gesture counts anew from where it was claimed; the row follows the whole way of the finger. */
  let before = 0;
  const end = (reply: boolean) => {
    if (reply && reached) now.current.onReply?.();
    reached = false;
    offset.value = withSpring(0, BACK);
  };
  return PanResponder.create({
    onMoveShouldSetPanResponder: (_, { dx, dy }) => {
      before = dx;
      return now.current.enabled && isSideways(dx, dy);
    },
    onPanResponderGrant: () => {
      reached = false;
      onStart();
    },
    onPanResponderMove: (_, { dx }) => {
      const moved = offsetOf(before + dx);
      offset.value = moved;
      if (reached || Math.abs(moved) < FAR) return;
      reached = true;
      Haptics.selectionAsync().catch(() => {});
    },
    onPanResponderTerminationRequest: () => false,
    onPanResponderRelease: () => end(true),
    onPanResponderTerminate: () => end(false),
  });
}

/** Appears behind the row, on the side that the row leaves. */
function ReplySign({ offset, side }: { offset: SharedValue<number>; side: 'left' | 'right' }) {
  const shown = useAnimatedStyle(() => {
    const strength = interpolate(Math.abs(offset.value), [16, FAR], [0, 1], 'clamp');
    const toRight = interpolate(offset.value, [0, FURTHEST], [0, 1], 'clamp');
    return { opacity: strength * (side === 'left' ? toRight : 1 - toRight) };
  });
  return (
    <Animated.View aria-hidden style={[styles.sign, { [side]: 6 }, shown]}>
      <View style={styles.circle}>
        <Icon name="reply" size={18} color={colors.muted} />
      </View>
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  sign: { position: 'absolute', top: 0, bottom: 0, justifyContent: 'center', pointerEvents: 'none' },
  circle: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.surface,
  },
});
