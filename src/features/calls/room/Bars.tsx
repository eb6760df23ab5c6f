import { ConnectionQuality } from 'livekit-client';
import { StyleSheet, View } from 'react-native';
import { OVER } from './look';

const HEIGHTS = [7, 10, 13];
const FILLED: Partial<Record<ConnectionQuality, number>> = {
  [ConnectionQuality.Good]: 2,
  [ConnectionQuality.Poor]: 1,
  [ConnectionQuality.Lost]: 0,
};

/** Bars for the connection quality. Screen readers skip them, because a weak connection also shows a text. */
export function Bars({ quality }: { quality: ConnectionQuality }) {
  const filled = FILLED[quality] ?? 3;
  const color = filled > 1 ? OVER.ink : OVER.warn;
  return (
    <View aria-hidden style={styles.bars}>
      {HEIGHTS.map((height, index) => (
        <View key={height} style={[styles.bar, { height, backgroundColor: index < filled ? color : OVER.faint }]} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  bars: { flexDirection: 'row', alignItems: 'flex-end', gap: 2 },
  bar: { width: 3, borderRadius: 1.5 },
});
