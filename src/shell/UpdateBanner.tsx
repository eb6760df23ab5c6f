import { StyleSheet, Text, View } from 'react-native';
import { openLink } from '@/bubbles/openLink';
import { IconButton, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { putOffUpdate, useUpdateOffer } from './updates';

/** Shown above the chats while a newer version is available. */
export function UpdateBanner() {
  const { lang } = useI18n();
  const address = useUpdateOffer();
  if (!address) return null;
  return (
    <View style={styles.banner}>
      <Tap role="link" onPress={() => openLink(address)} style={styles.texts}>
        <Text style={styles.title}>{smallText(lang, 'updAvailTitle')}</Text>
        <Text style={styles.action}>{smallText(lang, 'updAvailButton')}</Text>
      </Tap>
      <IconButton icon="close" label={smallText(lang, 'updAvailLater')} onPress={putOffUpdate} />
    </View>
  );
}

const styles = StyleSheet.create({
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    marginHorizontal: space(4),
    marginVertical: space(2),
    paddingEnd: space(1),
    borderRadius: radius.lg,
    backgroundColor: colors.tint,
  },
  texts: { flex: 1, gap: 2, paddingVertical: space(3), paddingStart: space(4) },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(15), color: colors.ink },
  action: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.primary },
});
