/** Shows one legal document with selectable text. Works offline and without an account. */
import { StyleSheet, Text, View } from 'react-native';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { useI18n } from '@/i18n/engine';
import { LEGAL_VERSION } from './acceptance';
import { legalDoc, legalLang } from './documents';
import { fillLegal } from './fillLegal';
import { LegalWeb } from './LegalWeb';

export function LegalDocScreen({ doc: id }: { doc: string }) {
  const { t, lang, setLang } = useI18n();
  const language = legalLang(lang);
  if (useDesktop()) return <LegalWeb doc={id} lang={language} setLang={setLang} />;

  const doc = legalDoc(language, id);
  if (!doc) return <SettingsPage title={t.legalTitle} />;
  return (
    <SettingsPage title={doc.title} isText>
      {/* The documents exist in English and French only, so they stay left to right in every app language. */}
      <View {...{ dir: 'ltr' }} style={styles.doc}>
        <Text style={styles.version}>
          {t.legalVersion} {LEGAL_VERSION}
        </Text>
        {!!doc.intro && (
          <Text selectable style={[styles.text, styles.intro]}>
            {fillLegal(doc.intro, language)}
          </Text>
        )}
        {doc.sections.map(({ h, p }) => (
          <View key={h} style={styles.section}>
            <Text role="heading" aria-level={2} style={styles.heading}>
              {h}
            </Text>
            {p.map((text) => (
              <Text key={text} selectable style={styles.text}>
                {fillLegal(text, language)}
              </Text>
            ))}
          </View>
        ))}
      </View>
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  doc: { direction: 'ltr', gap: space(5) },
  version: { fontFamily: fonts.body, fontSize: fs(13), color: colors.muted },
  intro: { fontFamily: fonts.bodyMedium, color: colors.ink },
  section: { gap: space(2) },
  heading: { fontFamily: fonts.bodyBold, fontSize: fs(17), lineHeight: fs(23), color: colors.ink },
  text: { fontFamily: fonts.body, fontSize: fs(15.5), lineHeight: fs(23), color: colors.inkSoft },
});
