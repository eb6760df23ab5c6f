/** Form that asks the members of a chat for money. */
import { router, useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import type { PayBody } from '@/bubbles/contents';
import { money } from '@/foundation/text/money';
import { useLoaded } from '@/foundation/timing/useLoaded';
import { Button, Field, IconButton } from '@/foundation/ui/kit';
import { SheetWindow } from '@/foundation/ui/sheets';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { formatPhone } from '@/session/phoneNumbers';
import { useSession } from '@/session/SessionProvider';
import { AmountInput } from './AmountInput';
import { loadWallet } from './account';
import { openRequest } from './inChat';
import { NetworkChoice } from './NetworkChoice';
import { guessNetwork, type Network, parsePhone } from './networks';
import { usePaymentsMode } from './usePaymentsMode';

const LEAST = 50;
const MOST = 5_000_000;

export function CreatePay() {
  const held = openRequest.use();
  // Several chats can be open on top of each other, and each renders this form. Only the focused one shows it.
  const isFocused = useIsFocused();
  useEffect(() => (isFocused ? () => openRequest.set(null) : undefined), [isFocused]);
  const close = () => openRequest.set(null);
  const send = (body: PayBody) => {
    close();
    held?.deliver(body);
  };
  return (
    <SheetWindow visible={!!held && isFocused} onClose={close}>
      <Form onSend={send} onClose={close} />
    </SheetWindow>
  );
}

function Form({ onSend, onClose }: { onSend: (body: PayBody) => void; onClose: () => void }) {
  const { t, lang } = useI18n();
  const { user } = useSession();
  // A payment in the app goes to the wallet's number, and is refused for a request that names another one.
  const { value: wallet } = useLoaded(loadWallet);
  const mode = usePaymentsMode();
  const [amountText, setAmountText] = useState('');
  const [typed, setTyped] = useState<string>();
  const [chosen, setChosen] = useState<Network>();
  const number = typed ?? formatPhone(wallet?.momo_phone);
  const network = guessNetwork(number) ?? chosen ?? wallet?.momo_network ?? 'mtn';
  const [note, setNote] = useState('');
  const amount = Number(amountText);
  const phone = parsePhone(number);
  const isUnreachable = !!phone && mode === 'live' && !guessNetwork(phone);

  const type = (text: string) => {
    setTyped(text);
    setChosen(guessNetwork(text) ?? network);
  };
  const send = () => {
    const trimmed = note.trim();
    onSend({
      amount,
      currency: 'XAF',
      network,
      phone: phone!,
      ...(user?.name && { name: user.name }),
      ...(trimmed && { note: trimmed }),
    });
  };

  const setUp = () => {
    onClose();
    router.push('/wallet/setup');
  };

  return (
    <>
      <View style={styles.top}>
        <Text role="heading" style={styles.title}>
          {t.requestMoney}
        </Text>
        <IconButton icon="close" label={t.cancel} onPress={onClose} />
      </View>
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.form}
        keyboardShouldPersistTaps="handled"
        bounces={false}
      >
        {wallet === null ? (
          <Button icon="wallet" label={t.setUpWallet} onPress={setUp} />
        ) : (
          <>
            <View>
              <AmountInput value={amountText} onChange={setAmountText} autoFocus />
              {/* Always rendered, so that the fields below do not move. */}
              <Text style={styles.written}>{amount > 0 ? isolateNumber(money(amount, lang)) : ' '}</Text>
            </View>
            <NetworkChoice
              label={t.receiveOn}
              number={number}
              value={isUnreachable ? undefined : network}
              onChange={setChosen}
            />
            <Field
              label={t.mobileMoneyNumber}
              keyboardType="phone-pad"
              maxLength={20}
              value={number}
              onChangeText={type}
              error={isUnreachable ? t.payErrNoMobileMoney : null}
            />
            <Field label={t.payNote} maxLength={120} value={note} onChangeText={setNote} />
            <Text style={styles.honest}>{t.payHonest}</Text>
            <Button
              icon="send"
              label={t.sendRequest}
              disabled={amount < LEAST || amount > MOST || !phone || isUnreachable}
              onPress={send}
            />
          </>
        )}
      </ScrollView>
    </>
  );
}

const styles = StyleSheet.create({
  top: { flexDirection: 'row', alignItems: 'center', paddingStart: space(6), paddingEnd: space(3) },
  title: { flex: 1, fontFamily: fonts.bodyBold, fontSize: fs(19), lineHeight: fs(25), color: colors.ink },
  scroll: { flexGrow: 0, flexShrink: 1 },
  form: { gap: space(3.5), paddingHorizontal: space(6), paddingTop: space(1), paddingBottom: space(3) },
  written: { fontFamily: fonts.bodyMedium, fontSize: fs(14), color: colors.muted, textAlign: 'center' },
  honest: { fontFamily: fonts.body, fontSize: fs(13.5), lineHeight: fs(19), color: colors.muted },
});
