import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated from 'react-native-reanimated';
import type { Store } from '@/foundation/stores/store';
import { layoutDirection } from '@/platform/layoutDirection';

interface ProgressBarsProps {
  count: number;
  position: number;
  /** A new value restarts the current bar. */
  round: string;
  /** Duration of the current status. */
  ms: number;
  running: Store<boolean>;
}

/** One bar per status. The platform animates the current one, without a render per frame. */
export const ProgressBars = memo(function ProgressBars(props: ProgressBarsProps) {
  const { count, position, round, ms, running } = props;
  const isRunning = running.use();
  return (
    <View aria-hidden style={[styles.row, count > MANY && styles.tight]}>
      {Array.from({ length: count }, (_, index) => (
        <View key={index} style={styles.track}>
          {index < position && <View style={styles.full} />}
          {index === position && (
            <Animated.View
              key={round}
              style={[
                styles.full,
                layoutDirection.isRightToLeft() ? fromRight : fromLeft,
                { animationDuration: ms, animationPlayState: isRunning ? 'running' : 'paused' },
              ]}
            />
          )}
        </View>
      ))}
    </View>
  );
});

/** From this number on, the gaps would take more room than the bars. */
const MANY = 20;

const filling = { animationTimingFunction: 'linear', animationFillMode: 'both' } as const;
const fromLeft = {
  ...filling,
  animationName: { from: { transform: [{ translateX: '-100%' }] }, to: { transform: [{ translateX: '0%' }] } },
} as const;
const fromRight = {
  ...filling,
  animationName: { from: { transform: [{ translateX: '100%' }] }, to: { transform: [{ translateX: '0%' }] } },
} as const;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 4, paddingHorizontal: 8, paddingTop: 8 },
  tight: { gap: 1 },
  track: { flex: 1, height: 3, borderRadius: 1.5, overflow: 'hidden', backgroundColor: 'rgba(255,255,255,0.35)' },
  full: { ...StyleSheet.absoluteFill, borderRadius: 1.5, backgroundColor: '#FFFFFF' },
});
