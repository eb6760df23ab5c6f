import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import { Avatar, UserBadge } from '@/features/people';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { placeLine } from '../labels';
import type { ShopProfile } from '../shops';

/** Shows the shop's name and opens its profile. */
export function ShopBar({ shop }: { shop: ShopProfile }) {
  const { t } = useI18n();
  const place = placeLine(shop);
  const facts = [shop.rating && `★ ${shop.rating} (${shop.reviews})`, place && `📍 ${place}`].filter(Boolean);
  return (
    <Tap
      role="link"
      aria-label={t.viewShopProfile}
      onPress={() => router.push(`/business/profile?owner=${shop.id}`)}
      style={({ pressed }) => [styles.bar, pressed && styles.pressed]}
    >
      <Avatar id={shop.id} name={shop.name} path={shop.avatar_path} size={48} />
      <View style={styles.words}>
        <View style={styles.top}>
          <Text numberOfLines={1} style={styles.name}>
            {shop.name}
          </Text>
          <UserBadge id={shop.id} size={16} />
        </View>
        <Text numberOfLines={1} style={styles.facts}>
          {facts.join('  ·  ') || t.viewShopProfile}
        </Text>
      </View>
      <Icon name="chevron" size={18} color={colors.muted} />
    </Tap>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    padding: space(3),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  pressed: { opacity: 0.85 },
  words: { alignItems: 'flex-start', flex: 1, minWidth: 0, gap: 1 },
  // Without a limit, a long name would widen this row instead of being cut.
  top: { maxWidth: '100%', flexDirection: 'row', alignItems: 'center', gap: space(1.5) },
  name: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(17), lineHeight: fs(23), color: colors.ink },
  facts: { fontFamily: fonts.body, fontSize: fs(14), lineHeight: fs(19), color: colors.muted },
});
