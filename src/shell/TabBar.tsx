/** The tab bar of the home screens. Features add their own tabs. */
import type { BottomTabBarProps } from 'expo-router/js-tabs';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, isDark, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { type Tab, tabs } from './slots';

const ACTIVE = isDark ? colors.gold : colors.primary;

/** Height without the phone's own navigation bar. Large text needs a higher bar. */
const barHeight = (fontScale: number): number => 64 + Math.round(Math.min(Math.max(fontScale - 1, 0), 0.6) * 24);

export const badgeText = (count: number): string => (count > 99 ? '99+' : count > 0 ? String(count) : '');

export function TabBar({ state, navigation, insets }: BottomTabBarProps) {
  const { fontScale } = useWindowDimensions();
  const open = (name: string) => {
    const route = state.routes.find((one) => one.name === name);
    if (!route) return;
    const { defaultPrevented } = navigation.emit({ type: 'tabPress', target: route.key, canPreventDefault: true });
    if (!defaultPrevented) navigation.navigate(name);
  };
  return (
    <View style={[styles.bar, { height: barHeight(fontScale) + insets.bottom, paddingBottom: insets.bottom + 6 }]}>
      <View role="tablist" style={styles.tabs}>
        {tabs.all().map(([name, tab]) => (
          <TabButton
            key={name}
            tab={tab}
            isActive={state.routes[state.index]?.name === name}
            onPress={() => open(name)}
          />
        ))}
      </View>
    </View>
  );
}

const useNothing = () => 0;

function TabButton({ tab, isActive, onPress }: { tab: Tab; isActive: boolean; onPress: () => void }) {
  const { t, lang } = useI18n();
  const useBadge = tab.useBadge ?? useNothing;
  const badge = badgeText(useBadge());
  const title = tab.title(t, lang);
  const color = isActive ? ACTIVE : colors.muted;
  return (
    <Tap
      role="tab"
      aria-selected={isActive}
      aria-label={badge ? `${title}, ${badge}` : title}
      onPress={onPress}
      style={styles.tab}
    >
      <View>
        <Icon name={tab.icon} size={24} color={color} />
        {!!badge && (
          <View style={styles.badge}>
            <Text allowFontScaling={false} style={styles.count}>
              {badge}
            </Text>
          </View>
        )}
      </View>
      <Text numberOfLines={1} style={[styles.title, { color }]}>
        {title}
      </Text>
    </Tap>
  );
}

const styles = StyleSheet.create({
  bar: { paddingTop: 6, borderTopWidth: 1, borderTopColor: colors.line, backgroundColor: colors.surface },
  // Keeps the tabs close together in a wide window.
  tabs: { flex: 1, flexDirection: 'row', width: '100%', maxWidth: 640, alignSelf: 'center' },
  tab: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 3, outlineOffset: -2, borderRadius: radius.sm },
  // The longest name just fits a fifth of a small phone.
  title: { fontFamily: fonts.bodySemi, fontSize: Math.min(fs(11), 12) },
  badge: {
    position: 'absolute',
    top: -4,
    start: 13,
    minWidth: 18,
    height: 18,
    paddingHorizontal: 5,
    borderRadius: 9,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  count: { fontFamily: fonts.bodyBold, fontSize: 11, lineHeight: 14, color: colors.white },
});
