/** Frequently asked questions, and a way to contact support. */
import { router } from 'expo-router';
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { showAlert } from '@/foundation/alerts';
import { SUPPORT_EMAIL } from '@/foundation/backend/settings';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Row, Tap } from '@/foundation/ui/kit';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { faqFor } from '@/i18n/screenTables/faq';
import { openMail } from '@/platform/mail';
import { SettingsCard } from './SettingsCard';

export function HelpScreen() {
  const { t, lang } = useI18n();
  const [open, setOpen] = useState<number>();
  const write = () =>
    openMail(`mailto:${SUPPORT_EMAIL}?subject=${encodeURIComponent(t.helpMailSubject)}`).catch(() =>
      showAlert('', SUPPORT_EMAIL),
    );
  return (
    <SettingsPage title={t.helpTitle}>
      <Body>{t.helpIntro}</Body>
      <View style={styles.questions}>
        {faqFor(lang).map(({ q, a }, at) => {
          const isOpen = at === open;
          return (
            <Tap
              key={at}
              role="button"
              aria-expanded={isOpen}
              onPress={() => setOpen(isOpen ? undefined : at)}
              style={({ pressed }) => [styles.card, pressed && styles.pressed]}
            >
              <View style={styles.head}>
                <Text style={styles.question}>{q}</Text>
                <Icon name={isOpen ? 'chevronUp' : 'chevronDown'} size={20} color={colors.muted} />
              </View>
              {isOpen && <Body style={styles.answer}>{a}</Body>}
            </Tap>
          );
        })}
      </View>
      <SettingsCard>
        <Row icon="chat" title={t.helpContact} value={t.helpContactHint} onPress={write} />
        <Row icon="file" title={t.legalTitle} value={t.legalShort} onPress={() => router.push('/legal')} />
      </SettingsCard>
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  questions: { gap: space(2.5) },
  card: { gap: space(2), padding: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  pressed: { backgroundColor: colors.lineSoft },
  head: { flexDirection: 'row', alignItems: 'center', gap: space(3) },
  question: { flex: 1, fontFamily: fonts.bodySemi, fontSize: fs(16), lineHeight: fs(22), color: colors.ink },
  answer: { fontSize: fs(15), lineHeight: fs(22) },
});
