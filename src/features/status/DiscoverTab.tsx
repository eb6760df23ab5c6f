/** The tab in which people look around: ways to shops, to people nearby and to communities, and what other features show here. */
import { type Href, router } from 'expo-router';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { leadsTo } from '@/shell/provided';
import { discoverBlocks } from '@/shell/slots';

export function DiscoverTab() {
  const { t } = useI18n();
  const tiles: [IconName, string, `/${string}`][] = [
    ['store', t.shops, '/shops'],
    ['location', t.nearbyTitle, '/nearby'],
    ['people', t.communities, '/communities'],
  ];
  return (
    <SafeAreaView edges={['top']} style={styles.screen}>
      <ScrollView contentContainerStyle={styles.content}>
        <Text role="heading" style={styles.title}>
          {t.tabDiscover}
        </Text>
        <Text role="heading" aria-level={2} style={styles.section}>
          {t.exploreTitle}
        </Text>
        <View style={styles.tiles}>
          {tiles
            .filter(([, , route]) => leadsTo(route))
            .map(([icon, label, route]) => (
              <Tap
                key={route}
                role="button"
                aria-label={label}
                onPress={() => router.push(route as Href)}
                style={({ pressed }) => [styles.tile, pressed && styles.pressed]}
              >
                <Icon name={icon} size={26} color={colors.primary} />
                <Text numberOfLines={2} style={styles.label}>
                  {label}
                </Text>
              </Tap>
            ))}
        </View>
        {discoverBlocks.all().map(([name, Block]) => (
          <Block key={name} />
        ))}
      </ScrollView>
    </SafeAreaView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: colors.ground },
  content: { width: '100%', maxWidth: 720, alignSelf: 'center', padding: space(4), gap: space(4) },
  title: { fontFamily: fonts.display, fontSize: fs(26), lineHeight: fs(32), color: colors.ink },
  section: { fontFamily: fonts.bodyBold, fontSize: fs(18), lineHeight: fs(24), color: colors.ink },
  tiles: { flexDirection: 'row', gap: space(3) },
  tile: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space(2),
    minHeight: 92,
    padding: space(3),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  pressed: { backgroundColor: colors.lineSoft },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(13), lineHeight: fs(17), color: colors.ink, textAlign: 'center' },
});
