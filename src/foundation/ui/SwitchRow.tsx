/*
 * Makes the whole row one switch, with the label and hint beside the mark. It keeps no state: a
 * press passes the opposite of `on` to `onChange`, and the mark moves only when the caller hands
 * back the new value.
 */
import { StyleSheet, Text, View } from 'react-native';
import { SwitchMark, Tap } from './kit';
import { colors, fonts, fs, space } from './theme';

interface SwitchRowProps {
  label: string;
  /**
   * Left out when empty. It isn't part of the `aria-label`.
   */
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
    <SwitchMark on={on} />
  </Tap>
);

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space(4), minHeight: 52, paddingVertical: space(2) },
  texts: { flex: 1, gap: 2 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(16), lineHeight: fs(21), color: colors.ink },
  hint: { fontFamily: fonts.body, fontSize: fs(13.5), lineHeight: fs(19), color: colors.muted },
});
