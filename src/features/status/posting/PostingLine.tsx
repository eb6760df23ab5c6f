import { ActivityIndicator, StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

/** `progress` runs from 0 to 1. */
export function PostingLine({ progress }: { progress: number }) {
  const { t } = useI18n();
  return (
    <View style={styles.line}>
      <ActivityIndicator color={colors.primary} />
      <Text style={styles.text}>{`${t.postingStatus} ${Math.round(progress * 100)}%`}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: space(3), padding: space(3) },
  text: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.inkSoft, fontVariant: ['tabular-nums'] },
});
