/** The labels and notices between the bubbles. */
import { StyleSheet } from 'react-native';
import { orderLine, systemText } from '@/bubbles/previews';
import { Box, Words } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import type { Message } from '@/messaging/types';

export const DayLabel = ({ text }: { text: string }) => (
  <Box style={[styles.pill, styles.day]}>
    <Words style={styles.dayText}>{text}</Words>
  </Box>
);

export function UnreadLine({ count }: { count: number }) {
  return (
    <Box style={styles.band}>
      <Words role="heading" aria-level={2} style={styles.bandText}>
        {useI18n().t.unreadMessages(count)}
      </Words>
    </Box>
  );
}

export function SystemLine({ message }: { message: Message }) {
  const { t, lang } = useI18n();
  const text = message.kind === 'system' ? systemText(message.body, t, lang) : orderLine(message.body, t, lang);
  if (!text) return null;
  return (
    <Box style={styles.pill}>
      <Words style={styles.text}>{text}</Words>
    </Box>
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
