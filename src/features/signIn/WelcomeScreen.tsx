/** The first screen of the app for people who are not signed in. */
import { router } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Body, Button, Tap, Wordmark } from '@/foundation/ui/kit';
import { colors, fonts, fs, isDark, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { scripts } from '@/platform/scripts';
import { loadNumberRules } from '@/session/phoneNumbers';
import { Emblem } from './Emblem';
import { OpenFrame } from './frames';

/** Each name is in its own language, for people who can't read the current one. */
const LANGUAGES = [
  { code: 'en', name: 'English' },
  { code: 'fr', name: 'Français' },
] as const;

/** Delays loading the phone number rules until the screen is rendered and its animations have ended. */
const QUIET = 1500;

export function WelcomeScreen() {
  const { t, lang, setLang } = useI18n();
  useEffect(
    () =>
      scripts.whenLoaded(() => {
        const timer = setTimeout(loadNumberRules, QUIET);
        return () => clearTimeout(timer);
      }),
    [],
  );
  const begin = () => router.push('/phone');
  const legal = (doc: 'terms' | 'privacy', words: string) => (
    <Text role="link" style={styles.link} onPress={() => router.push({ pathname: '/legal/[doc]', params: { doc } })}>
      {words}
    </Text>
  );

  return (
    <OpenFrame
      footer={
        <>
          <View role="radiogroup" aria-label={t.meLanguage} style={styles.languages}>
            {LANGUAGES.map(({ code, name }) => {
              const chosen = code === lang;
              return (
                <Tap
                  key={code}
                  role="radio"
                  aria-checked={chosen}
                  onPress={() => setLang(code)}
                  style={({ pressed }) => [styles.language, chosen && styles.chosen, pressed && styles.pressed]}
                >
                  <Text style={[styles.languageName, chosen && styles.chosenName]}>{name}</Text>
                </Tap>
              );
            })}
          </View>
          <View>
            <Button label={t.getStarted} onPress={begin} />
            <Button variant="ghost" label={t.haveAccount} onPress={begin} />
          </View>
          <Text style={styles.legal}>
            {t.agreePre}
            {legal('terms', t.legalTerms)}
            {t.agreeAnd}
            {legal('privacy', t.legalPrivacy)}
            {t.agreePost}
          </Text>
        </>
      }
    >
      <Emblem />
      <Wordmark size={42} />
      <Body style={styles.tagline}>{t.tagline}</Body>
    </OpenFrame>
  );
}

const styles = StyleSheet.create({
  tagline: { fontSize: fs(18), lineHeight: fs(26), textAlign: 'center' },
  languages: {
    flexDirection: 'row',
    alignSelf: 'center',
    gap: space(1),
    padding: space(1),
    borderRadius: radius.pill,
    backgroundColor: isDark ? colors.ground : colors.lineSoft,
    borderWidth: 1,
    borderColor: colors.line,
  },
  language: {
    minHeight: 44,
    minWidth: 112,
    justifyContent: 'center',
    paddingHorizontal: space(4),
    borderRadius: radius.pill,
  },
  chosen: { backgroundColor: isDark ? colors.tint : colors.surface, boxShadow: '0px 1px 4px rgba(34,24,18,0.12)' },
  pressed: { opacity: 0.7 },
  languageName: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.muted, textAlign: 'center' },
  chosenName: { color: colors.primary },
  legal: { fontFamily: fonts.body, fontSize: fs(12.5), lineHeight: fs(18), color: colors.muted, textAlign: 'center' },
  link: { fontFamily: fonts.bodySemi, color: colors.primary },
});
