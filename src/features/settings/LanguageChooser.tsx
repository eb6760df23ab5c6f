/** A full-window list of all languages, each under its own name. */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Screen, Tap, TopBar } from '@/foundation/ui/kit';
import { PageWindow } from '@/foundation/ui/PageWindow';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { isTranslated, LANGUAGES, useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';

export function LanguageChooser({ onClose }: { onClose: () => void }) {
  const { t, lang, choice, setLang } = useI18n();
  return (
    <PageWindow isList onClose={onClose}>
      <Screen>
        <View style={styles.column}>
          <TopBar title={t.meLanguage} onBack={onClose} />
          <ScrollView role="radiogroup" contentContainerStyle={styles.list}>
            {[{ code: 'auto' as const, name: t.languageAuto }, ...LANGUAGES].map(({ code, name }) => {
              const isChosen = code === choice;
              return (
                <Tap
                  key={code}
                  role="radio"
                  aria-checked={isChosen}
                  onPress={() => {
                    setLang(code);
                    onClose();
                  }}
                  style={({ pressed }) => [styles.row, pressed && styles.pressed]}
                >
                  <View style={styles.texts}>
                    <Text style={[styles.name, isChosen && styles.chosen]}>{name}</Text>
                    {code !== 'auto' && !isTranslated(code) && (
                      <Text style={styles.hint}>{smallText(lang, 'textsInEnglish')}</Text>
                    )}
                  </View>
                  {isChosen && <Icon name="check" size={22} color={colors.primary} />}
                </Tap>
              );
            })}
          </ScrollView>
        </View>
      </Screen>
    </PageWindow>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: 640, alignSelf: 'center' },
  list: { paddingBottom: space(4) },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 56, paddingHorizontal: 20, outlineOffset: -2 },
  pressed: { backgroundColor: colors.lineSoft },
  texts: { flex: 1, alignItems: 'flex-start' },
  name: { fontFamily: fonts.bodyMedium, fontSize: fs(16.5), color: colors.ink },
  chosen: { fontFamily: fonts.bodySemi, color: colors.primary },
  hint: { fontFamily: fonts.body, fontSize: fs(13.5), color: colors.muted },
});
