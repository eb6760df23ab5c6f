import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

/** Shown on every payment screen while payments run in test mode, without real money. */
export function TestBanner() {
  const { t } = useI18n();
  return (
    <View role="alert" style={styles.banner}>
      <Icon name="alert" size={18} color={colors.goldInk} strokeWidth={2.2} />
      <Text style={styles.text}>{t.payTestMode}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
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
