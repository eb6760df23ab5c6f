import { router } from 'expo-router';
import { useRef, useState } from 'react';
import { StyleSheet, Text, type TextInput, View } from 'react-native';
import { latinDigits } from '@/foundation/text/digits';
import { Body, Button, Field } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import { transferProblem } from './problems';

const LENGTH = 12;

interface TransferBoxProps {
  busy: boolean;
  run: (action: () => Promise<void>) => void;
  autoFocus: boolean;
}

/** Signs in with a transfer code from the phone that already uses this number. */
export function TransferBox({ busy, run, autoFocus }: TransferBoxProps) {
  const { t } = useI18n();
  const { signInWithTransferCode } = useSession();
  const [code, setCode] = useState('');
  const [isChecking, setChecking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const input = useRef<TextInput>(null);

  const signIn = () =>
    run(async () => {
      setChecking(true);
      const outcome = await signInWithTransferCode(code);
      setChecking(false);
      setError(transferProblem(outcome, t));
      if (outcome === 'wrong') input.current?.focus();
      if (outcome === 'needsProfile') router.push('/profile');
    });

  return (
    <View style={styles.box}>
      <Text role="heading" style={styles.title}>
        {t.transferHaveCode}
      </Text>
      <Body style={styles.hint}>{t.transferNewPhoneHint}</Body>
      <Field
        ref={input}
        label={t.transferCode}
        error={error}
        value={code}
        onChangeText={(text) => {
          setCode(latinDigits(text).toUpperCase());
          setError(null);
        }}
        placeholder="ABCD-EFGH-JKLM"
        autoFocus={autoFocus}
        maxLength={14}
        autoCapitalize="characters"
        autoCorrect={false}
        autoComplete="off"
        blurOnSubmit={false}
        onSubmitEditing={signIn}
        // The placeholder must not look like an entered code.
        style={[styles.code, !code && styles.example]}
      />
      <Button
        label={t.transferSignIn}
        busy={isChecking}
        disabled={busy || code.replace(/[^A-Z0-9]/g, '').length < LENGTH}
        onPress={signIn}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  box: {
    gap: space(3),
    padding: space(4),
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  title: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.ink },
  hint: { fontSize: fs(15), lineHeight: fs(21) },
  code: { letterSpacing: 1 },
  example: { fontFamily: fonts.body },
});
