/** A legal document as a page for wide windows, with tabs for all documents, a table of contents and a support link. */
import { router } from 'expo-router';
import { useRef } from 'react';
import { type LayoutChangeEvent, ScrollView, StyleSheet, Text, View } from 'react-native';
import { SUPPORT_EMAIL } from '@/foundation/backend/settings';
import { Tap, Wordmark } from '@/foundation/ui/kit';
import { reduceMotion } from '@/foundation/ui/motion';
import { colors, fonts, radius, space } from '@/foundation/ui/theme';
import { openMail } from '@/platform/mail';
import { LEGAL_VERSION } from './acceptance';
import { LEGAL, type LegalLang, legalDoc } from './documents';
import { fillLegal } from './fillLegal';
import { LEGAL_IDS } from './types';

const TEXTS = {
  en: {
    back: 'Back',
    toc: 'On this page',
    version: 'Version',
    draft: 'Draft version: some company details are still being completed.',
    questions: 'Questions about this document?',
    write: 'Write to us at',
    top: 'Back to top',
  },
  fr: {
    back: 'Retour',
    toc: 'Sur cette page',
    version: 'Version',
    draft: 'Version provisoire : certaines informations sur la société sont en cours de finalisation.',
    questions: 'Une question sur ce document ?',
    write: 'Écrivez-nous à',
    top: 'Haut de page',
  },
};

/** Keeps a heading clear of the top bar after a jump to it. */
const SPACE_ABOVE_HEADING = 84;

const leave = () => (router.canGoBack() ? router.back() : router.replace('/'));
const topOf = ({ nativeEvent }: LayoutChangeEvent) => nativeEvent.layout.y;

interface LegalWebProps {
  doc: string;
  lang: LegalLang;
  setLang: (lang: LegalLang) => void;
}

export function LegalWeb({ doc: id, lang, setLang }: LegalWebProps) {
  const texts = TEXTS[lang];
  const doc = legalDoc(lang, id);
  const isDraft = fillLegal('{COMPANY}', lang).startsWith('[');
  const scroll = useRef<ScrollView>(null);
  const columnTop = useRef(0);
  const sectionTops = useRef<number[]>([]);
  const scrollTo = (y: number) => scroll.current?.scrollTo({ y: Math.max(0, y), animated: !reduceMotion() });
  const jump = (section: number) =>
    scrollTo(columnTop.current + (sectionTops.current[section] ?? 0) - SPACE_ABOVE_HEADING);

  return (
    // The documents exist in English and French only, so they stay left to right in every app language.
    <View {...{ dir: 'ltr' }} style={styles.page}>
      <View style={styles.bar}>
        <View style={styles.barRow}>
          <View style={styles.side}>
            <Tap role="button" aria-label={texts.back} onPress={leave} style={styles.back}>
              <Text style={styles.link}>← {texts.back}</Text>
            </Tap>
          </View>
          <Wordmark size={22} />
          <View style={[styles.side, styles.languages]}>
            {(['en', 'fr'] as const).map((code) => (
              <Tap
                key={code}
                role="button"
                aria-pressed={code === lang}
                onPress={() => setLang(code)}
                style={[styles.language, code === lang && styles.languageOn]}
              >
                <Text style={[styles.languageText, code === lang && styles.languageTextOn]}>{code.toUpperCase()}</Text>
              </Tap>
            ))}
          </View>
        </View>
      </View>
      <ScrollView ref={scroll} contentContainerStyle={styles.content}>
        <View
          style={styles.column}
          onLayout={(event) => {
            columnTop.current = topOf(event);
          }}
        >
          <View role="tablist" style={styles.tabs}>
            {LEGAL_IDS.map((other) => (
              <Tap
                key={other}
                role="tab"
                aria-selected={other === id}
                onPress={() => router.replace(`/legal/${other}`)}
                style={[styles.tab, other === id && styles.tabOn]}
              >
                <Text style={[styles.tabText, other === id && styles.tabTextOn]}>{LEGAL[lang][other].title}</Text>
              </Tap>
            ))}
          </View>
          {doc && (
            <>
              <Text role="heading" aria-level={1} style={styles.title}>
                {doc.title}
              </Text>
              <Text style={styles.muted}>
                {texts.version} {LEGAL_VERSION}
              </Text>
              {isDraft && (
                <View style={styles.draft}>
                  <Text style={styles.text}>{texts.draft}</Text>
                </View>
              )}
              {!!doc.intro && <Text style={styles.intro}>{fillLegal(doc.intro, lang)}</Text>}
              <View style={styles.contents}>
                <Text style={styles.contentsTitle}>{texts.toc}</Text>
                {doc.sections.map(({ h }, at) => (
                  <Link key={h} text={h} onPress={() => jump(at)} />
                ))}
              </View>
              {doc.sections.map(({ h, p }, at) => (
                <View
                  key={h}
                  style={styles.section}
                  onLayout={(event) => {
                    sectionTops.current[at] = topOf(event);
                  }}
                >
                  <Text role="heading" aria-level={2} style={styles.heading}>
                    {h}
                  </Text>
                  {p.map((text) => (
                    <Text key={text} selectable style={styles.text}>
                      {fillLegal(text, lang)}
                    </Text>
                  ))}
                </View>
              ))}
              <View style={styles.footer}>
                <Text style={styles.questions}>{texts.questions}</Text>
                <Text style={styles.text}>
                  {texts.write}{' '}
                  <Text
                    role="link"
                    style={styles.link}
                    onPress={() => {
                      openMail(`mailto:${SUPPORT_EMAIL}`).catch(() => {});
                    }}
                  >
                    {SUPPORT_EMAIL}
                  </Text>
                  .
                </Text>
                <Link text={`↑ ${texts.top}`} onPress={() => scrollTo(0)} />
              </View>
            </>
          )}
        </View>
      </ScrollView>
    </View>
  );
}

const Link = ({ text, onPress }: { text: string; onPress: () => void }) => (
  <Tap role="link" onPress={onPress} style={styles.linkLine}>
    <Text style={styles.link}>{text}</Text>
  </Tap>
);

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.ground },
  bar: { borderBottomWidth: 1, borderColor: colors.line, backgroundColor: colors.surface },
  barRow: {
    flexDirection: 'row',
    alignItems: 'center',
    height: 60,
    width: '100%',
    maxWidth: 860,
    alignSelf: 'center',
    paddingHorizontal: space(4),
  },
  side: { flex: 1, flexDirection: 'row' },
  back: { minHeight: 44, justifyContent: 'center' },
  languages: { justifyContent: 'flex-end', gap: space(1) },
  language: { minWidth: 44, minHeight: 36, alignItems: 'center', justifyContent: 'center', borderRadius: radius.pill },
  languageOn: { backgroundColor: colors.tint },
  languageText: { fontFamily: fonts.bodySemi, fontSize: 14, color: colors.muted },
  languageTextOn: { color: colors.primary },
  content: { padding: space(6), paddingBottom: space(16) },
  column: { width: '100%', maxWidth: 760, alignSelf: 'center', gap: space(5) },
  tabs: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) },
  tab: {
    minHeight: 38,
    justifyContent: 'center',
    paddingHorizontal: space(3.5),
    borderRadius: radius.pill,
    backgroundColor: colors.surface,
  },
  tabOn: { backgroundColor: colors.primary },
  tabText: { fontFamily: fonts.bodySemi, fontSize: 14, color: colors.inkSoft },
  tabTextOn: { color: colors.white },
  title: { marginTop: space(4), fontFamily: fonts.display, fontSize: 40, lineHeight: 46, color: colors.ink },
  muted: { fontFamily: fonts.body, fontSize: 14, color: colors.muted },
  draft: {
    padding: space(4),
    borderRadius: radius.sm,
    borderStartWidth: 4,
    borderColor: colors.gold,
    backgroundColor: colors.surface,
  },
  intro: { fontFamily: fonts.bodyMedium, fontSize: 18, lineHeight: 28, color: colors.ink },
  contents: { gap: space(1), padding: space(5), borderRadius: radius.lg, backgroundColor: colors.surface },
  contentsTitle: {
    marginBottom: space(1),
    fontFamily: fonts.bodyBold,
    fontSize: 13,
    color: colors.muted,
    textTransform: 'uppercase',
  },
  linkLine: { alignSelf: 'flex-start', paddingVertical: 4 },
  link: { fontFamily: fonts.bodySemi, fontSize: 16, color: colors.primary },
  section: { gap: space(3), paddingTop: space(4) },
  heading: { fontFamily: fonts.display, fontSize: 24, lineHeight: 30, color: colors.ink },
  text: { fontFamily: fonts.body, fontSize: 16.5, lineHeight: 26, color: colors.inkSoft },
  footer: { gap: space(3), marginTop: space(8), paddingTop: space(6), borderTopWidth: 1, borderColor: colors.line },
  questions: { fontFamily: fonts.bodyBold, fontSize: 18, color: colors.ink },
});
