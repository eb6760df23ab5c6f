/** Creates the code that moves the account to a new phone. Shown on the old phone. */
import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Steps } from '@/features/signIn';
import { showAlert } from '@/foundation/alerts';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Body, Button } from '@/foundation/ui/kit';
import { SettingsPage } from '@/foundation/ui/SettingsPage';
import { copyText } from '@/foundation/ui/share';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { smallText } from '@/i18n/smallText';
import { useSession } from '@/session/SessionProvider';

export function TransferScreen() {
  const { t, lang } = useI18n();
  const { makeTransferCode } = useSession();
  const [code, setCode] = useState<string | null>(null);
  const { busy, run } = useOneAtATime();

  const make = () =>
    run(async () => {
      const made = await makeTransferCode().catch(() => null);
      setCode(made);
      if (!made) showAlert('', `${t.offline}\n\n${smallText(lang, 'transferFailedHint')}`);
    });

  return (
    <SettingsPage title={t.moveAccount}>
      <Body>{t.transferIntro}</Body>
      <View style={styles.steps}>
        <Steps steps={[t.transferStep1, t.transferStep2, t.transferStep3]} />
      </View>
      {code ? (
        <View>
          <View style={styles.box}>
            <Text selectable aria-label={[...code].join(' ')} style={styles.code}>
              {code}
            </Text>
            <Body style={styles.valid}>{smallText(lang, 'transferValid')}</Body>
          </View>
          <Button variant="ghost" label={t.copy} onPress={() => copyText(code, t)} />
        </View>
      ) : (
        <Button label={busy ? t.pleaseWait : t.transferMakeCode} disabled={busy} onPress={make} />
      )}
      <View style={styles.warning}>
        <Icon name="alert" size={22} color={colors.goldInk} />
        <Text style={styles.warningText}>{t.transferWarning}</Text>
      </View>
    </SettingsPage>
  );
}

const styles = StyleSheet.create({
  steps: { padding: space(4), borderRadius: radius.lg, backgroundColor: colors.surface },
  box: {
    alignItems: 'center',
    gap: space(2),
    paddingHorizontal: space(2),
    paddingVertical: space(5),
    borderRadius: radius.lg,
    backgroundColor: colors.surface,
  },
  code: {
    fontFamily: fonts.display,
    fontSize: 30,
    letterSpacing: 2,
    color: colors.primary,
    textAlign: 'center',
    writingDirection: 'ltr',
  },
  valid: { textAlign: 'center' },
  warning: {
    flexDirection: 'row',
    gap: space(3),
    padding: space(3.5),
    borderRadius: radius.md,
    backgroundColor: colors.goldTint,
  },
  warningText: { flex: 1, fontFamily: fonts.bodyMedium, fontSize: fs(15), lineHeight: fs(21), color: colors.goldInk },
});
