/** What stands between the bubbles. */
import { StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, radius } from '@/foundation/theme';
import { useI18n } from '@/i18n/engine';
import { systemText } from '@/messages/previews';

export const DayLabel = ({ text }: { text: string }) => (
  <View style={[styles.pill, styles.day]}>
    <Text style={styles.dayText}>{text}</Text>
  </View>
);

export function UnreadLine({ count }: { count: number }) {
  return (
    <View style={styles.band}>
      <Text role="heading" style={styles.bandText}>
        {useI18n().t.unreadMessages(count)}
      </Text>
    </View>
  );
}

export function SystemLine({ body }: { body: string }) {
  const text = systemText(body, useI18n().t);
  if (!text) return null;
  return (
    <View style={styles.pill}>
      <Text style={styles.text}>{text}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    alignSelf: 'center',
    maxWidth: '88%',
    marginVertical: 5,
    paddingHorizontal: 12,
    paddingVertical: 5,
    borderRadius: radius.md,
    backgroundColor: colors.surface,
  },
  day: { marginVertical: 10 },
  dayText: { fontFamily: fonts.bodySemi, fontSize: fs(12.5), lineHeight: fs(17), color: colors.inkSoft },
  text: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(18), color: colors.muted, textAlign: 'center' },
  // Reaches over the margins of the list.
  band: {
    marginHorizontal: -10,
    marginVertical: 10,
    paddingVertical: 6,
    alignItems: 'center',
    backgroundColor: colors.goldTint,
  },
  bandText: { fontFamily: fonts.bodySemi, fontSize: fs(13), lineHeight: fs(18), color: colors.goldInk },
});
