import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { lastPaymentsMode, type PaymentsMode } from './payments';

/**
 * Shown on every payment screen while payments run in test mode, without real money. Until the mode is known, the
 * banner only keeps its place, so that nothing moves when it appears.
 */
export function TestBanner({ mode }: { mode: PaymentsMode | undefined }) {
  const { t } = useI18n();
  if ((mode ?? lastPaymentsMode()) === 'live') return null;
  return (
    <View role={mode && 'alert'} aria-hidden={!mode} style={[styles.banner, !mode && styles.unknown]}>
      <Icon name="alert" size={18} color={colors.goldInk} strokeWidth={2.2} />
      <Text style={styles.text}>{t.payTestMode}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  unknown: { opacity: 0 },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(2),
    paddingHorizontal: space(3),
    paddingVertical: space(2),
    borderRadius: radius.sm,
    backgroundColor: colors.goldTint,
  },
  text: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(13.5), lineHeight: fs(18), color: colors.goldInk },
});
