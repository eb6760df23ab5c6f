import * as Haptics from 'expo-haptics';
import { type ReactNode, type Ref, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View, type ViewProps } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors } from '@/foundation/ui/theme';

/** How far the row must move to count as a reply, and how far it follows the finger. */
const FAR = 64;
const FURTHEST = 96;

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
export function SwipeToReply({ enabled, onReply, children, style, ...row }: SwipeToReplyProps) {
  const [offset, setOffset] = useState(0);
  const [self] = useState<Pulled>(() => pulledBy(setOffset));
  self.enabled = enabled;
  self.onReply = onReply;
  const moved = offset !== 0 && { transform: [{ translateX: offset }] };
  return (
    <View {...row} {...pull.panHandlers} onStartShouldSetResponderCapture={self.touch} style={[style, moved]}>
      {offset !== 0 && (
        <>
          <ReplySign offset={offset} side="left" />
          <ReplySign offset={offset} side="right" />
        </>
      )}
      {children}
    </View>
  );
}

interface Pulled {
  enabled: boolean;
  onReply?: () => void;
  move: (offset: number) => void;
  /** Lets the row go back to its place. */
  release: () => void;
  touch: (event: GestureResponderEvent) => boolean;
}

/** The row under the finger. There is one gesture for all: each of its own would cost every row of a long list. */
let held: Pulled | undefined;
let reached = false;
/** The gesture counts anew from where it was claimed; the row follows the whole way of the finger. */
let before = 0;

function end(reply: boolean): void {
  if (reply && reached) held?.onReply?.();
  reached = false;
  held?.release();
}

const pull = PanResponder.create({
  onMoveShouldSetPanResponder: (_, { dx, dy }) => {
    before = dx;
    return !!held?.enabled && isSideways(dx, dy);
  },
  onPanResponderGrant: () => {
    reached = false;
  },
  onPanResponderMove: (_, { dx }) => {
    const offset = offsetOf(before + dx);
    held?.move(offset);
    if (reached || Math.abs(offset) < FAR) return;
    reached = true;
    Haptics.selectionAsync().catch(() => {});
  },
  onPanResponderTerminationRequest: () => false,
  onPanResponderRelease: () => end(true),
  onPanResponderTerminate: () => end(false),
});

function pulledBy(setOffset: (offset: number) => void): Pulled {
  let offset = 0;
  let frame = 0;
  const move = (next: number) => {
    cancelAnimationFrame(frame);
    offset = next;
    setOffset(next);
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
    move,
    release,
    touch: (event) => {
      // A second finger changes nothing for the row that the first one holds.
      if (event.nativeEvent.touches.length < 2) held = self;
      return pull.panHandlers.onStartShouldSetResponderCapture!(event);
    },
  };
  return self;
}

/** What is left after so many seconds of the way back, for a spring that swings past its rest by a hair. */
const springAt = (seconds: number): number =>
  Math.exp(-13.75 * seconds) * (Math.cos(12.37 * seconds) + 1.11 * Math.sin(12.37 * seconds));

const between = (value: number, from: number, to: number): number =>
  Math.max(0, Math.min(1, (value - from) / (to - from)));

/** Appears behind the row, on the side that the row leaves, and stays where it is while the row moves. */
function ReplySign({ offset, side }: { offset: number; side: 'left' | 'right' }) {
  const toRight = between(offset, 0, FURTHEST);
  const opacity = between(Math.abs(offset), 16, FAR) * (side === 'left' ? toRight : 1 - toRight);
  return (
    <View aria-hidden style={[styles.sign, { [side]: side === 'left' ? 6 - offset : 6 + offset, opacity }]}>
      <View style={styles.circle}>
        <Icon name="reply" size={18} color={colors.muted} />
      </View>
    </View>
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
