/*
 * Draws the column of settings links with a search field above them and the language choice below.
 * The current path decides which row is marked and whether a press pushes a page, replaces one or
 * returns to the Me tab. While the search field holds text, search results take the place of the
 * list, and their choices go through the same `open` function. Only the result for the language
 * leads to no page: it brings the list back and scrolls to its end.
 */
import { router } from 'expo-router';
import { useRef, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { settingsView } from '@/features/settings';
import type { Path } from '@/foundation/links/path';
import { Icon } from '@/foundation/ui/icons/Icon';
import { SearchField, Tap } from '@/foundation/ui/kit';
import { NothingYet } from '@/foundation/ui/lazyViews';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { LANGUAGES, useI18n } from '@/i18n/engine';
import { Heading } from './Heading';
import { current, linkStyle } from './linkStyle';
import { openSection } from './openSection';
import { isWithin } from './sections';
import { isSettingsPage, SETTINGS } from './settingsPages';

/** In a wide window, the Me tab shows the content of this page. */
const ME_SHOWS = '/profile-edit';

/**
 * Created once, outside the component: a new component type on each render would make React
 * remount the results and lose their state.
 */
const SettingHits = settingsView('SettingHits', NothingYet);

/** The list of all settings, beside the page that is open. */
export function SettingsNav({ path }: { path: string }) {
  const { t, lang, setLang } = useI18n();
  // Kept as typed. Only the choice between list and results trims it, so a query of mere spaces
  // still shows the list.
  const [query, setQuery] = useState('');
  const column = useRef<ScrollView>(null);
  // The profile page goes to the Me tab instead of being stacked above it. '/me' itself is not in
  // `SETTINGS`, so '/starred' opened from there is pushed; '/help' chosen next replaces it, and
  // going back leads to '/me'.
  const open = (to: Path) => {
    if (to === ME_SHOWS) return openSection('me');
    // Replaces the open settings page, so that going back leads to where the first one was opened.
    if (isSettingsPage(path)) router.replace(to);
    else router.push(to);
  };
  /** The languages stand at the end of the list, which has to come back first. */
  const showLanguages = () => {
    // An empty query makes the next render show the list again in place of the results.
    setQuery('');
    // Waits a frame, because scrolling at once would measure the results that are still shown. The
    // ref is empty if the column was unmounted meanwhile, and then nothing scrolls.
    requestAnimationFrame(() => column.current?.scrollToEnd());
  };
  const list = (
    <>
      {SETTINGS.map(({ title, links }) => (
        <View key={links[0]?.to}>
          <Heading text={title(t)} />
          {links.map(({ icon, label, to }) => {
            // On '/me' the row for '/profile-edit' is marked, since the tab shows that content. A
            // page below a link's path marks the link too.
            const isOpen = isWithin(path === '/me' ? ME_SHOWS : path, to);
            const color = isOpen ? colors.primary : colors.inkSoft;
            // The press compares exact paths, not `isOpen`, so a marked row still responds when
            // the path is '/me' or lies below the link.
            return (
              <Tap
                key={to}
                role="link"
                {...current(isOpen)}
                onPress={() => path !== to && open(to)}
                style={linkStyle(styles.item, isOpen)}
              >
                <Icon name={icon} size={19} color={color} />
                <Text style={[styles.label, { color }, isOpen && styles.bold]}>{label(t, lang)}</Text>
              </Tap>
            );
          })}
        </View>
      ))}
      <Heading text={t.meLanguage} />
      <View role="radiogroup" aria-label={t.meLanguage} style={styles.chips}>
        {LANGUAGES.map(({ code, name }) => (
          <Tap
            key={code}
            role="radio"
            aria-checked={code === lang}
            onPress={() => setLang(code)}
            style={linkStyle(styles.chip, code === lang)}
          >
            <Text style={[styles.language, code === lang && styles.chosen]}>{name}</Text>
          </Tap>
        ))}
      </View>
    </>
  );
  // With "handled", a tap on a row counts at once while the search field has the keyboard, instead
  // of only closing it.
  return (
    <ScrollView
      ref={column}
      role="navigation"
      aria-label={t.tabMe}
      keyboardShouldPersistTaps="handled"
      style={styles.column}
      contentContainerStyle={styles.list}
    >
      <View style={styles.search}>
        <SearchField label={t.searchSettings} value={query} onChange={setQuery} />
      </View>
      {query.trim() ? (
        // The shop's pages stand in the sidebar for everybody.
        <SettingHits
          query={query}
          hasBusiness
          onOpen={(route) => (route === 'language' ? showLanguages() : open(route))}
        />
      ) : (
        list
      )}
    </ScrollView>
  );
}

/**
 * The column neither grows nor shrinks from its 270, so the screen beside it takes up all changes
 * of the window's width. A ScrollView would otherwise grow by default.
 */
const styles = StyleSheet.create({
  column: {
    flexGrow: 0,
    flexShrink: 0,
    width: 270,
    borderEndWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.ground,
  },
  list: { paddingHorizontal: space(3), paddingBottom: space(6) },
  // Cancels the margin that the search field has for use in lists.
  search: { marginTop: space(4), marginHorizontal: -space(4), marginBottom: space(1) },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space(3),
    minHeight: 40,
    paddingHorizontal: space(3),
    paddingVertical: space(2),
    borderRadius: radius.sm,
    outlineOffset: -2,
  },
  label: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(14.5) },
  bold: { fontFamily: fonts.bodyBold },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 6, paddingHorizontal: space(2) },
  chip: {
    paddingHorizontal: space(2.5),
    paddingVertical: 5,
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: colors.line,
  },
  language: { fontFamily: fonts.bodyMedium, fontSize: fs(13), color: colors.inkSoft },
  chosen: { fontFamily: fonts.bodyBold, color: colors.primary },
});
