import { useState } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { useOneAtATime } from '@/foundation/timing/useOneAtATime';
import { Button } from '@/foundation/ui/kit';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { checkPin } from '@/messaging/chatService';
import { PinInput } from '@/session/PinInput';

interface PinStepProps {
  /** Heading. By default it asks for the PIN to confirm a payment. */
  title?: string;
  /** Resolves to "ok", or to the reason why the PIN was refused. */
  check?: (pin: string) => Promise<string>;
  onPassed: () => void;
}

/** Asks for the account's two-step PIN until it is correct. */
export function PinStep({ title, check = checkPin, onPassed }: PinStepProps) {
  const { t } = useI18n();
  const question = title ?? t.payPinAsk;
  const { busy, run } = useOneAtATime();
  const [pin, setPin] = useState('');
  const [error, setError] = useState('');

  const submit = (digits: string) =>
    run(async () => {
      setError('');
      try {
        const answer = await check(digits);
        if (answer === 'ok') return onPassed();
        setPin('');
        setError(answer === 'locked' ? t.payPinLocked : t.payPinWrong);
      } catch {
        setError(t.offline);
      }
    });

  const type = (digits: string) => {
    if (busy) return;
    setPin(digits);
    if (digits.length === 6) submit(digits);
  };

  return (
    <View style={styles.step}>
      <Text role="heading" style={styles.ask}>
        {question}
      </Text>
      <PinInput value={pin} onChange={type} autoFocus label={question} />
      <View aria-live="polite" style={styles.answer}>
        {!!error && <Text style={styles.error}>{error}</Text>}
      </View>
      <Button label={t.continue} busy={busy} disabled={pin.length < 6} onPress={() => submit(pin)} />
    </View>
  );
}

const styles = StyleSheet.create({
  step: { gap: space(3) },
  ask: { fontFamily: fonts.bodySemi, fontSize: fs(16), lineHeight: fs(22), color: colors.ink, textAlign: 'center' },
  // Reserves one line, so that the PIN boxes do not move when an error appears.
  answer: { minHeight: fs(20) },
  error: {
    fontFamily: fonts.bodyMedium,
    fontSize: fs(14.5),
    lineHeight: fs(20),
    color: colors.danger,
    textAlign: 'center',
  },
});
