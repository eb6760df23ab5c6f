import { memo } from 'react';
import { StyleSheet, View } from 'react-native';

interface WaveBarsProps {
  /** Digits from 0 to 9, as a string or an array. */
  wave: string | readonly number[];
  /** The played part, 0 to 1. */
  progress?: number;
  color: string;
  /** Colour of the unplayed part. */
  dim: string;
  height?: number;
}

export const WaveBars = memo(function WaveBars({ wave, progress = 0, color, dim, height = 26 }: WaveBarsProps) {
  const bars = barsOf(wave);
  const played = Math.round(progress * bars.length);
  return (
    <View style={[styles.row, { height }]}>
      {bars.map((digit, index) => (
        <Bar key={index} height={Math.max(3, (digit / 9) * height)} color={index < played ? color : dim} />
      ))}
    </View>
  );
});

function barsOf(wave: unknown): readonly number[] {
  if (typeof wave === 'string') return /^\d{1,64}$/.test(wave) ? Array.from(wave, Number) : [];
  return Array.isArray(wave) ? wave.slice(0, 64) : [];
}

const Bar = memo(function Bar({ height, color }: { height: number; color: string }) {
  return <View style={[styles.bar, { height, backgroundColor: color }]} />;
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: 2, pointerEvents: 'none' },
  // Bars get thinner in a narrow row, so that they never reach into the views beside them.
  bar: { flexGrow: 1, flexBasis: 0, minWidth: 0.5, borderRadius: 2 },
});
