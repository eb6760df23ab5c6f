import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';
import { colors } from '@/foundation/ui/theme';
import { RING_RADIUS, ringDashes } from './ringDashes';

const SIDE = 60;

interface RingProps {
  /** At least 1. */
  count: number;
  seen: number;
  children: ReactNode;
}

/** Ring with one segment per status, clockwise from the top. Segments of seen statuses are pale. */
export function Ring({ count, seen, children }: RingProps) {
  const dashes = ringDashes(count, seen);
  const line = { cx: SIDE / 2, cy: SIDE / 2, r: RING_RADIUS, fill: 'none', strokeWidth: 2.5 };
  return (
    <View style={styles.ring}>
      <Svg width={SIDE} height={SIDE} style={styles.drawing} aria-hidden>
        {dashes.seen && <Circle {...line} stroke={colors.line} strokeDasharray={dashes.seen} />}
        {dashes.fresh && <Circle {...line} stroke={colors.primary} strokeDasharray={dashes.fresh} />}
      </Svg>
      <RoundPicture>{children}</RoundPicture>
    </View>
  );
}

/** Avatars are squares with rounded corners everywhere else, and those corners would stick out of the ring. */
export const RoundPicture = ({ children }: { children: ReactNode }) => <View style={styles.face}>{children}</View>;

const styles = StyleSheet.create({
  ring: { width: SIDE, height: SIDE, alignItems: 'center', justifyContent: 'center' },
  face: { borderRadius: SIDE / 2, overflow: 'hidden' },
  drawing: { position: 'absolute', transform: [{ rotate: '-90deg' }] },
});
