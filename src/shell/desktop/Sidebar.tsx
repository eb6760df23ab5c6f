/*
 * Draws the bar at the side of a wide window: the main tabs, then the tabs of the seller's desk,
 * and a link to the Me section fixed below the scrolling part. Both groups of tabs come from the
 * registries in `slots`, so a tab registered there gets its link without a change here. Each press
 * goes through `openSection`, while the mark on the open link comes from `active`, which the
 * parent derives from the path. If `active` is undefined, no link is marked.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap, Wordmark } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useSession } from '@/session/SessionProvider';
import { deskTabs, type Tab, tabs } from '../slots';
import { badgeText } from '../TabBar';
import { Heading } from './Heading';
import { current, linkStyle } from './linkStyle';
import { openSection } from './openSection';
import type { SectionKey } from './sections';

/** The main sections, the seller's desk, and the signed-in user. */
export function Sidebar({ active }: { active?: SectionKey }) {
  const { t, lang } = useI18n();
  // A missing user, a missing name and a name of mere spaces all become '', which shows "?" as the
  // initial and the tab's title in place of the name.
  const name = useSession().user?.name?.trim() ?? '';
  // The heading for the shop appears only if this list has entries, so it never stands above an
  // empty group.
  const desk = deskTabs.all();
  // The Me tab is filtered out of the scrolling list because it has its own link at the bottom.
  // The initial is taken by spreading the name into code points: `name[0]` would cut an emoji at
  // the start into half a surrogate pair.
  return (
    <View role="navigation" style={styles.bar}>
      <ScrollView contentContainerStyle={styles.sections}>
        <View style={styles.logo}>
          <Wordmark size={28} />
        </View>
        {tabs
          .all()
          .filter(([key]) => key !== 'me')
          .map(([key, tab]) => (
            <Item key={key} section={key} tab={tab} isActive={active === key} />
          ))}
        {desk.length > 0 && <Heading text={smallText(lang, 'myShop')} />}
        {desk.map(([key, tab]) => (
          <Item key={key} section={key} tab={tab} isActive={active === key} />
        ))}
      </ScrollView>
      <Tap
        role="link"
        aria-label={t.tabMe}
        {...current(active === 'me')}
        onPress={() => openSection('me')}
        style={linkStyle(styles.me, active === 'me')}
      >
        <View style={styles.face}>
          <Text style={styles.initial}>{([...name][0] ?? '?').toLocaleUpperCase()}</Text>
        </View>
        <View style={styles.texts}>
          <Text numberOfLines={1} style={styles.name}>
            {name || t.tabMe}
          </Text>
          <Text numberOfLines={1} style={styles.hint}>
            {smallText(lang, 'profileSettings')}
          </Text>
        </View>
        <Icon name="chevron" size={16} color={colors.muted} />
      </Tap>
    </View>
  );
}

/**
 * Takes the place of `useBadge` for tabs without one, so that `Item` can call a hook
 * unconditionally.
 */
const useNothing = () => 0;

/**
 * A component of its own, because each tab brings its own hook. Called inside the `map` of the
 * sidebar, the number of hooks would change with the number of tabs, which React forbids.
 */
function Item({ section, tab, isActive }: { section: SectionKey; tab: Tab; isActive: boolean }) {
  const { t, lang } = useI18n();
  // The tab must keep the same hook while its item is mounted: changing from one hook to another
  // would break React's order of hooks.
  const useBadge = tab.useBadge ?? useNothing;
  const badge = badgeText(useBadge());
  const title = tab.title(t, lang);
  const color = isActive ? colors.primary : colors.inkSoft;
  // The label replaces the texts inside the link for screen readers, so the badge has to be part
  // of it: title "Chats" with badge "3" is read as "Chats, 3".
  return (
    <Tap
      role="link"
      aria-label={badge ? `${title}, ${badge}` : title}
      {...current(isActive)}
      onPress={() => openSection(section)}
      style={linkStyle(styles.item, isActive)}
    >
      <Icon name={tab.icon} size={21} color={color} />
      <Text numberOfLines={1} style={[styles.label, { color }, isActive && styles.bold]}>
        {title}
      </Text>
      {!!badge && (
        <View style={styles.badge}>
          <Text style={styles.count}>{badge}</Text>
        </View>
      )}
    </Tap>
  );
}

/**
 * The badge is 20 high with a radius of 10 and at least 20 wide, so a single digit sits in a
 * circle and a longer text widens it to a pill. The bar keeps its width of 252 when the window
 * shrinks.
 */
const styles = StyleSheet.create({
  bar: {
    flexShrink: 0,
    width: 252,
    borderEndWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  sections: { gap: 2, paddingHorizontal: space(3), paddingBottom: space(4) },
  logo: { paddingHorizontal: space(3), paddingTop: space(4), paddingBottom: space(5) },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 44,
    paddingHorizontal: space(3),
    borderRadius: radius.md,
    outlineOffset: -2,
  },
  label: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(15) },
  bold: { fontFamily: fonts.bodyBold },
  badge: {
    minWidth: 20,
    height: 20,
    paddingHorizontal: 6,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  count: { fontFamily: fonts.bodyBold, fontSize: 11.5, lineHeight: 14, color: colors.white },
  me: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    padding: space(3),
    borderTopWidth: 1,
    borderColor: colors.line,
    outlineOffset: -2,
  },
  face: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.forestTint,
  },
  initial: { fontFamily: fonts.bodyBold, fontSize: 16, color: colors.forest },
  texts: { flex: 1, alignItems: 'flex-start' },
  name: { maxWidth: '100%', fontFamily: fonts.bodyBold, fontSize: fs(14.5), color: colors.ink },
  hint: { maxWidth: '100%', fontFamily: fonts.body, fontSize: fs(12.5), color: colors.muted },
});
