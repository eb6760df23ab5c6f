import { StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';

/** A numbered list of instructions. */
export function Steps({ steps }: { steps: readonly string[] }) {
  return (
    <View role="list" style={styles.list}>
      {steps.map((step, at) => (
        <View key={step} role="listitem" style={styles.step}>
          <Text style={[styles.text, styles.number]}>{at + 1}.</Text>
          <Text style={[styles.text, styles.words]}>{step}</Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  list: { gap: space(3) },
  step: { flexDirection: 'row', gap: space(2) },
  text: { fontFamily: fonts.bodyMedium, fontSize: fs(16), lineHeight: fs(23), color: colors.ink },
  number: { fontFamily: fonts.bodyBold, color: colors.primary, fontVariant: ['tabular-nums'] },
  words: { flex: 1 },
});
