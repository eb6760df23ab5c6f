import { router } from 'expo-router';
import { StyleSheet, Text, View } from 'react-native';
import type { Path } from '@/foundation/links/path';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { discoverBlocks } from '@/shell/slots';
import { SectionTitle } from './SectionTitle';

/** Links to shops, people nearby and communities, and the blocks that other features add to this tab. */
export function Explore() {
  const { t } = useI18n();
  const tiles: [IconName, string, Path][] = [
    ['store', t.shops, '/shops'],
    ['location', t.nearbyTitle, '/nearby'],
    ['people', t.communities, '/communities'],
  ];
  return (
    <View style={styles.explore}>
      <View>
        <SectionTitle>{t.exploreTitle}</SectionTitle>
        <View style={styles.tiles}>
          {tiles.map(([icon, label, route]) => (
            <Tap
              key={route}
              role="button"
              aria-label={label}
              onPress={() => router.push(route)}
              style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
            >
              <Icon name={icon} size={26} color={colors.primary} />
              <Text numberOfLines={2} style={styles.label}>
                {label}
              </Text>
            </Tap>
          ))}
        </View>
      </View>
      {discoverBlocks.all().map(([name, Block]) => (
        <Block key={name} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  explore: { gap: space(5) },
  tiles: { flexDirection: 'row', gap: space(3) },
  tile: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    minHeight: 92,
    paddingVertical: space(3),
    paddingHorizontal: space(1),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  pressed: { backgroundColor: colors.lineSoft },
  // The longest word just fits a third of a small phone.
  label: {
    fontFamily: fonts.bodySemi,
    fontSize: Math.min(fs(13), 13.5),
    lineHeight: fs(17),
    color: colors.ink,
    textAlign: 'center',
  },
});
