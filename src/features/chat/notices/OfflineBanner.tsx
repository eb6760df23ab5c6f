import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Spoken } from '@/foundation/ui/Spoken';
import { colors, fonts, fs } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useOffline } from '@/messaging/actionQueue';

export function OfflineBanner() {
  const { t } = useI18n();
  if (!useOffline()) return null;
  return (
    <View style={styles.bar}>
      <Spoken text={t.offlineBanner} />
      <View>
        <Icon name="alert" size={16} color={colors.goldInk} />
      </View>
      <Text numberOfLines={2} style={styles.text}>
        {t.offlineBanner}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 16,
    paddingVertical: 8,
    backgroundColor: colors.goldTint,
  },
  text: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: fs(13), lineHeight: fs(18), color: colors.goldInk },
});
