import * as Haptics from 'expo-haptics';
import { type ReactNode, type RefObject, useLayoutEffect, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View, type ViewProps } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors } from '@/foundation/ui/theme';
import { hasMouseAndRoom } from '@/foundation/ui/wideLayout';
import { moveView } from './moveView';

/** In points: how far the row must move to count as a reply, and how far it follows the finger at most. */
const REPLY_DISTANCE = 64;
const MAX_OFFSET = 96;

/** Vertical movement belongs to the list. */
const isSideways = (dx: number, dy: number): boolean => Math.abs(dx) > 14 && Math.abs(dx) > 2.2 * Math.abs(dy);

const offsetOf = (dx: number): number => Math.max(-MAX_OFFSET, Math.min(MAX_OFFSET, 0.85 * dx));

interface SwipeToReplyProps extends ViewProps {
  ref: RefObject<View | null>;
  enabled: boolean;
  onReply?: () => void;
  children: ReactNode;
}

/** A row that the user swipes to either side to reply. */
export function SwipeToReply({ ref, enabled, onReply, children, style, ...row }: SwipeToReplyProps) {
  /**
   * Changes only when the swipe begins and when the row is back, so that the steps in between don't rerender the row.
   */
  const [isPulled, setPulled] = useState(false);
  const [self] = useState<Pulled>(() => pulledBy(ref, setPulled));
  self.enabled = enabled;
  self.onReply = onReply;
  return (
    <View {...row} {...pull.panHandlers} ref={ref} onStartShouldSetResponderCapture={self.touch} style={style}>
      {isPulled && <ReplySigns self={self} />}
      {children}
    </View>
  );
}

interface Pulled {
  enabled: boolean;
  onReply?: () => void;
  signs: Partial<Record<Side, View | null>>;
  /** Moves the row to this offset; without one, applies the current offset again. */
  move: (offset?: number) => void;
  /** Animates the row back to its place. */
  release: () => void;
  touch: (event: GestureResponderEvent) => boolean;
}

/** The row under the finger. All rows share one gesture handler, because one for each would slow down long lists. */
let held: Pulled | undefined;
let reached = false;
/** The responder measures from where it claimed the gesture, but the row follows the finger from the first touch. */
let claimedDx = 0;

function end(reply: boolean): void {
  if (reply && reached) held?.onReply?.();
  reached = false;
  held?.release();
}

const pull = PanResponder.create({
  onMoveShouldSetPanResponder: (_, { dx, dy }) => {
    claimedDx = dx;
    return !!held?.enabled && isSideways(dx, dy);
  },
  onPanResponderGrant: () => {
    reached = false;
  },
  onPanResponderMove: (_, { dx }) => {
    const offset = offsetOf(claimedDx + dx);
    held?.move(offset);
    if (reached || Math.abs(offset) < REPLY_DISTANCE) return;
    reached = true;
    Haptics.selectionAsync().catch(() => {});
  },
  onPanResponderTerminationRequest: () => false,
  onPanResponderRelease: () => end(true),
  onPanResponderTerminate: () => end(false),
});

function pulledBy(row: RefObject<View | null>, setPulled: (isPulled: boolean) => void): Pulled {
  let offset = 0;
  let frame = 0;
  const move = (next = offset) => {
    cancelAnimationFrame(frame);
    offset = next;
    setPulled(next !== 0);
    if (row.current) moveView(row.current, { x: next });
    for (const side of SIDES) {
      const sign = self.signs[side];
      // The reply icon stays in place while the row moves.
      if (sign) moveView(sign, { x: -next, opacity: signOpacity(next, side) });
    }
  };
  const release = () => {
    const from = offset;
    const began = performance.now();
    const step = () => {
      const left = reduceMotion() ? 0 : from * springAt((performance.now() - began) / 1000);
      move(Math.abs(left) < 0.5 ? 0 : left);
      if (offset) frame = requestAnimationFrame(step);
    };
    step();
  };
  const self: Pulled = {
    enabled: false,
    signs: {},
    move,
    release,
    touch: (event) => {
      // In a wide window a mouse drag selects text instead; the menu is reached by pointing at the message.
      if ((event.nativeEvent as { type?: string }).type === 'mousedown' && hasMouseAndRoom()) held = undefined;
      // A second finger must not change which row is held.
      else if (event.nativeEvent.touches.length < 2) held = self;
      return pull.panHandlers.onStartShouldSetResponderCapture!(event);
    },
  };
  return self;
}

/** The part of the way back that is left after this many seconds, for a spring that overshoots slightly. */
const springAt = (seconds: number): number =>
  Math.exp(-13.75 * seconds) * (Math.cos(12.37 * seconds) + 1.11 * Math.sin(12.37 * seconds));

const between = (value: number, from: number, to: number): number =>
  Math.max(0, Math.min(1, (value - from) / (to - from)));

const SIDES = ['left', 'right'] as const;
type Side = (typeof SIDES)[number];

/** The reply icon appears on the side that the row leaves. */
function signOpacity(offset: number, side: Side): number {
  const toRight = between(offset, 0, MAX_OFFSET);
  return between(Math.abs(offset), 16, REPLY_DISTANCE) * (side === 'left' ? toRight : 1 - toRight);
}

function ReplySigns({ self }: { self: Pulled }) {
  useLayoutEffect(() => self.move(), [self]);
  return SIDES.map((side) => (
    <View
      key={side}
      ref={(sign) => {
        self.signs[side] = sign;
      }}
      aria-hidden
      style={[styles.sign, { [side]: 6 }]}
    >
      <View style={styles.circle}>
        <Icon name="reply" size={18} color={colors.muted} />
      </View>
    </View>
  ));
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
