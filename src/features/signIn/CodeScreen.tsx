/** Step 2 of signing in: entering the code from the SMS. */
import { Redirect, router, useNavigation } from 'expo-router';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { StyleSheet, Text, type TextInput, View } from 'react-native';
import { RuzuCall } from '@/foundation/phone/companion';
import { digitsOf } from '@/foundation/text/digits';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Button, Field, Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { noteCodeRequest, useCodeWait } from '@/session/codeRequests';
import { localPasskeyId } from '@/session/passkeys';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { StepFrame } from './frames';
import { PasskeyRow } from './PasskeyRow';
import { codeProblem, passkeyProblem, requestProblem, tooManyText } from './problems';
import { TransferBox } from './TransferBox';

const LENGTH = 6;

export function CodeScreen() {
  const { pendingPhone } = useSession();
  return pendingPhone ? <CodeStep key={pendingPhone} phone={pendingPhone} /> : <Redirect href="/phone" />;
}

function CodeStep({ phone }: { phone: string }) {
  const { t } = useI18n();
  const { otpMode, verifyCode, requestCode, signInWithPasskey } = useSession();
  const [code, setCode] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isChecking, setChecking] = useState(false);
  const [resent, setResent] = useState(false);
  const [hasPasskey, setHasPasskey] = useState(false);
  /** Set while the field for a transfer code is open: "asked" by the user or "offered" after a refusal. */
  const [moving, setMoving] = useState<'asked' | 'offered'>();
  const { busy, run } = useOneAtATime();
  const navigation = useNavigation();
  const wait = useCodeWait(phone);
  const input = useRef<TextInput>(null);

  useEffect(() => {
    localPasskeyId(phone).then(
      (id) => setHasPasskey(id !== null),
      () => {},
    );
  }, [phone]);

  const confirm = (typed: string) =>
    run(async () => {
      setChecking(true);
      const outcome = await verifyCode(typed);
      setChecking(false);
      setError(codeProblem(outcome, t));
      if (outcome === 'wrong') {
        setCode('');
        // Pressing the button has taken the focus from the field.
        input.current?.focus();
      }
      if (outcome === 'taken') setMoving((why) => why ?? 'offered');
      if (outcome === 'needsProfile') router.push('/profile');
    });

  const receive = useEffectEvent((read: string) => {
    // The SMS of a second request may arrive when the user is already entering their name.
    if (!navigation.isFocused()) return;
    setCode(read);
    setError(null);
    confirm(read);
  });
  useEffect(() => {
    const messages = RuzuCall.onSmsCode((message) => receive(message.code));
    RuzuCall.startSmsCode();
    return () => {
      messages.remove();
      RuzuCall.stopSmsCode();
    };
  }, []);

  const sendAgain = () =>
    run(async () => {
      setResent(false);
      if ((await wait.refresh()).seconds > 0) return;
      const outcome = await requestCode(phone);
      const problem = requestProblem(outcome, t);
      if (problem) return setError(problem);
      if (outcome === 'wait') return;
      await noteCodeRequest(phone);
      await wait.refresh();
      setResent(true);
    });

  const signInByPasskey = () =>
    run(async () => {
      setError(null);
      const outcome = await signInWithPasskey(phone, { prompt: t.passkeyUseBiometric, cancel: t.cancel });
      setError(passkeyProblem(outcome, t));
      if (outcome === 'needsProfile') router.push('/profile');
    });

  const cannotSend = busy || wait.left > 0;
  const sendText =
    wait.why === 'hourly' ? tooManyText(t, wait.left) : wait.left > 0 ? t.codeResendIn(wait.left) : t.codeResend;

  const confirmButton = (
    <Button label={t.confirm} busy={isChecking} disabled={busy || code.length < LENGTH} onPress={() => confirm(code)} />
  );
  return (
    <StepFrame
      step={2}
      title={t.codeTitle}
      text={t.codeSentTo(unbroken(formatPhone(phone)))}
      field={
        <View style={styles.field}>
          <Field
            ref={input}
            label={t.codeLabel}
            error={error}
            value={code}
            onChangeText={(text) => {
              setCode(digitsOf(text).slice(0, LENGTH));
              setError(null);
            }}
            placeholder="••••••"
            placeholderTextColor={colors.line}
            keyboardType="number-pad"
            autoComplete="one-time-code"
            autoFocus
            blurOnSubmit={false}
            onSubmitEditing={() => confirm(code)}
            style={styles.code}
          />
          {moving && confirmButton}
        </View>
      }
      secondField={moving}
      // With two fields on the page, each has its own button. A shared footer would cover the second field's button.
      footer={moving ? null : confirmButton}
    >
      {otpMode !== 'sms' && (
        <View style={styles.test}>
          <Text style={styles.testText}>{t.codeTestMode}</Text>
        </View>
      )}
      <View style={styles.againArea}>
        <Tap
          role="button"
          aria-disabled={cannotSend}
          disabled={cannotSend}
          onPress={sendAgain}
          style={({ pressed }) => [styles.again, pressed && styles.pressed]}
        >
          <Text style={[styles.againText, cannotSend && styles.waiting]}>{sendText}</Text>
        </Tap>
        <View aria-live="polite">{resent && <Text style={styles.resent}>{t.codeResent}</Text>}</View>
      </View>
      {hasPasskey && <PasskeyRow disabled={busy} onPress={signInByPasskey} />}
      {moving ? (
        <TransferBox busy={busy} run={run} autoFocus={moving === 'asked'} />
      ) : (
        // A transfer code from the old phone replaces the SMS code and also brings the encryption keys.
        <Tap
          role="button"
          onPress={() => setMoving('asked')}
          style={({ pressed }) => [styles.again, styles.moving, pressed && styles.pressed]}
        >
          <Text style={styles.againText}>{t.transferHaveCode}</Text>
        </Tap>
      )}
    </StepFrame>
  );
}

const styles = StyleSheet.create({
  field: { gap: space(3) },
  code: { fontFamily: fonts.display, fontSize: fs(26), letterSpacing: 10, paddingStart: 10, textAlign: 'center' },
  test: { padding: space(3.5), borderRadius: radius.md, backgroundColor: colors.goldTint },
  testText: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.goldInk },
  // The touch area is taller than the text. Negative margins hide the difference.
  againArea: { marginVertical: -space(2) },
  again: { minHeight: 44, justifyContent: 'center' },
  moving: { marginVertical: -space(2) },
  pressed: { opacity: 0.6 },
  againText: { fontFamily: fonts.bodySemi, fontSize: fs(15), color: colors.primary },
  waiting: { color: colors.muted },
  resent: { fontFamily: fonts.bodyMedium, fontSize: fs(14), color: colors.forest },
});
