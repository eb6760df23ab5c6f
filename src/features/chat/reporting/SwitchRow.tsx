import { StyleSheet, Text, View } from 'react-native';
import { Tap } from '@/foundation/kit';
import { colors, fonts, fs, space } from '@/foundation/theme';

interface SwitchRowProps {
  label: string;
  hint?: string;
  on: boolean;
  onChange: (on: boolean) => void;
}

export const SwitchRow = ({ label, hint, on, onChange }: SwitchRowProps) => (
  <Tap role="switch" aria-checked={on} aria-label={label} onPress={() => onChange(!on)} style={styles.row}>
    <View style={styles.texts}>
      <Text style={styles.label}>{label}</Text>
      {!!hint && <Text style={styles.hint}>{hint}</Text>}
    </View>
    <View style={[styles.track, on && styles.on]}>
      <View style={styles.thumb} />
    </View>
  </Tap>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space(4), minHeight: 52, paddingVertical: space(2) },
  texts: { flex: 1, gap: 2 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(16), lineHeight: fs(21), color: colors.ink },
  hint: { fontFamily: fonts.body, fontSize: fs(13.5), lineHeight: fs(19), color: colors.muted },
  track: {
    width: 48,
    height: 28,
    borderRadius: 14,
    padding: 3,
    alignItems: 'flex-start',
    backgroundColor: colors.line,
  },
  on: { alignItems: 'flex-end', backgroundColor: colors.primary },
  thumb: { width: 22, height: 22, borderRadius: 11, backgroundColor: colors.white },
});
