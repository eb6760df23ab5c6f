import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { parsePackLink } from '../packs/packLinks';

interface PackLinkCardProps {
  text: string;
  mine: boolean;
  onLongPress: () => void;
}

const OWN = {
  row: 'rgba(255,255,255,0.16)',
  tile: 'rgba(255,255,255,0.22)',
  icon: colors.white,
  title: colors.white,
  soft: 'rgba(255,255,255,0.88)',
};
const OTHERS = {
  row: colors.tint,
  tile: colors.surface,
  icon: colors.primary,
  title: colors.ink,
  soft: colors.muted,
};

/** Card below a message that contains a link to a sticker pack. */
export function PackLinkCard({ text, mine, onLongPress }: PackLinkCardProps) {
  const { t } = useI18n();
  const link = parsePackLink(text);
  if (!link) return null;
  const ink = mine ? OWN : OTHERS;
  return (
    <Tap
      role="button"
      aria-label={t.stkViewPack}
      delayLongPress={300}
      onLongPress={onLongPress}
      onPress={() => router.push({ pathname: '/sticker-pack/[id]', params: { ...link } })}
      style={({ pressed }) => [styles.row, { backgroundColor: ink.row }, pressed && styles.pressed]}
    >
      <View style={[styles.tile, { backgroundColor: ink.tile }]}>
        <Icon name="sticker" size={22} color={ink.icon} />
      </View>
      <View style={styles.texts}>
        <Text style={[styles.title, { color: ink.title }]}>{t.stkPackLinkTitle}</Text>
        <Text style={[styles.detail, { color: ink.soft }]}>{t.stkViewPack}</Text>
      </View>
      <Icon name="chevron" size={18} color={ink.soft} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 56,
    marginTop: 6,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderRadius: radius.md,
  },
  pressed: { opacity: 0.8 },
  tile: { width: 38, height: 38, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  texts: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(14.5), lineHeight: fs(19) },
  detail: { fontFamily: fonts.body, fontSize: fs(13), lineHeight: fs(17) },
});
