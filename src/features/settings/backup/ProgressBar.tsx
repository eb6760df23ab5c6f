import { StyleSheet, View } from 'react-native';
import { colors } from '@/foundation/ui/theme';

/** `done` ranges from 0 to 1. */
export const ProgressBar = ({ done, label }: { done: number; label: string }) => (
  <View
    role="progressbar"
    aria-label={label}
    aria-valuemin={0}
    aria-valuemax={100}
    aria-valuenow={Math.round(done * 100)}
    style={styles.track}
  >
    <View style={[styles.done, { width: `${Math.round(done * 100)}%` }]} />
  </View>
);

const styles = StyleSheet.create({
  track: { height: 4, borderRadius: 2, overflow: 'hidden', backgroundColor: colors.lineSoft },
  done: { height: '100%', borderRadius: 2, backgroundColor: colors.primary },
});
