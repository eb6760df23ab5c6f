/** Payment request in a chat: who asks for how much and on which number, who has paid, and the ways to pay. */
import { setStringAsync } from 'expo-clipboard';
import { memo } from 'react';
import { ActivityIndicator, Linking, StyleSheet, Text, View } from 'react-native';
import { parsePay } from '@/bubbles/contents';
import { inkOf } from '@/bubbles/ink';
import type { BubbleProps } from '@/bubbles/slots';
import { attempt, confirm, showAlert } from '@/foundation/alerts';
import { money } from '@/foundation/text/money';
import { useAttempt } from '@/foundation/timing/useAttempt';
import { Icon } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { formatPhone, unbroken } from '@/session/phoneNumbers';
import { localDigits, NETWORKS } from './networks';
import { markText, payersOf, stateOf } from './payMarks';
import { payRequested } from './payRequested';
import { useRequestPayment } from './requestPayments';

type PayBubbleProps = Pick<
  BubbleProps,
  'message' | 'mine' | 'myId' | 'hasAccount' | 'payMarks' | 'payNames' | 'nameOf' | 'onMarkPaid'
> & { onLongPress: () => void };

export const PayBubble = memo(function PayBubble(props: PayBubbleProps) {
  const { message, mine, myId, hasAccount = true, payMarks, payNames, nameOf, onMarkPaid, onLongPress } = props;
  const { t, lang } = useI18n();
  const ink = inkOf(mine);
  const own = payMarks?.find(({ paid_by }) => paid_by === myId);
  const here = useRequestPayment(message.id, !!own);
  const { busy, run } = useAttempt(t);
  const request = parsePay(message.body);
  if (!request) return <Text style={[styles.amount, { color: ink.text }]}>{t.paymentRequest}</Text>;

  const network = NETWORKS[request.network];
  const amount = money(request.amount, lang);
  const phone = formatPhone(request.phone.slice(0, 20));
  const name = request.name?.slice(0, 200);
  const isGroup = !!payNames;
  // In a direct chat any mark settles the request. In a group each member pays for themselves.
  const mark = (isGroup ? own : payMarks?.[0]) ?? here;
  const payers = isGroup && payMarks && (mine || !mark) ? payersOf(payMarks, payNames, request.amount, lang, t) : [];

  const payHere = () => {
    // The money goes to the sender, whatever name their app has put into the request.
    const to = nameOf?.(message.sender_id) || name;
    run(() => payRequested(message, { body: request, to, isGroup, t }));
  };
  const copy = () => setStringAsync(localDigits(request.phone)).catch(() => {});
  const payByCode = () =>
    showAlert(t.payWith(network.label), t.payHowTo(amount, unbroken(phone), network.ussd), [
      { text: t.cancel, style: 'cancel' },
      { text: t.copyNumber, onPress: copy },
      {
        text: t.openMobileMoney,
        onPress() {
          copy();
          attempt(t, () => Linking.openURL(`tel:${encodeURIComponent(network.ussd)}`));
        },
      },
    ]);
  const markPaid = () =>
    confirm(t, {
      title: t.markAsPaid,
      message: t.markAsPaidAsk,
      action: t.markAsPaid,
      isDestructive: false,
      onConfirm: () => onMarkPaid?.(message),
    });

  const button = (label: string, onPress: () => void, main?: boolean) => (
    <Tap
      role="button"
      aria-label={label}
      aria-busy={main && busy}
      delayLongPress={300}
      onLongPress={onLongPress}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        { borderColor: main ? colors.primary : ink.line },
        main && styles.main,
        pressed && styles.pressed,
      ]}
    >
      {main && busy ? (
        <ActivityIndicator color={colors.white} />
      ) : (
        <Text style={[styles.label, { color: main ? colors.white : ink.link }]}>{label}</Text>
      )}
    </Tap>
  );

  let foot = null;
  if (mark) {
    const state = stateOf(mark, request.amount);
    const color = state === 'paid' ? ink.accent : ink.soft;
    foot = (
      <View style={styles.line}>
        {state === 'paid' && <Icon name="check" size={16} color={color} strokeWidth={2.6} />}
        {state === 'moving' && <Icon name="clock" size={16} color={color} strokeWidth={2.2} />}
        <Text style={[styles.small, { color }]}>{markText(mark, state, lang, t)}</Text>
      </View>
    );
  } else if (!payMarks) {
    // It may have been paid long ago.
    foot = <Text style={styles.small}> </Text>;
  } else if (mine) {
    if (!payMarks.length) foot = <Text style={[styles.small, { color: ink.soft }]}>{t.waitingForPayment}</Text>;
  } else {
    foot = (
      <View style={styles.buttons}>
        {/* An in-app payment goes to the sender of the message. A forwarded request can come from somebody else,
            so the user pays its number by USSD. */}
        {(hasAccount || message.forwarded) && button(t.pay, message.forwarded ? payByCode : payHere, true)}
        {!message.forwarded && button(t.payByUssd, payByCode)}
        {button(t.markAsPaid, markPaid)}
      </View>
    );
  }

  return (
    <View style={styles.bubble}>
      <View style={styles.head}>
        <View style={[styles.badge, { backgroundColor: network.color }]}>
          <Icon name="money" size={22} color={network.ink} />
        </View>
        <View style={styles.words}>
          <Text style={[styles.small, { color: ink.soft }]}>{t.paymentRequest}</Text>
          <Text style={[styles.amount, { color: ink.text }]}>{isolateNumber(amount)}</Text>
        </View>
      </View>
      <Text style={[styles.small, { color: ink.soft }]}>
        {[network.label, unbroken(phone), name].filter(Boolean).join(' · ')}
      </Text>
      {!!request.note && <Text style={[styles.text, { color: ink.text }]}>{request.note.slice(0, 500)}</Text>}
      {payers.map((line, i) => (
        <Text key={i} numberOfLines={3} style={[styles.small, { color: ink.soft }]}>
          {line}
        </Text>
      ))}
      {foot}
    </View>
  );
});

const styles = StyleSheet.create({
  bubble: { width: 250, maxWidth: '100%', gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  badge: { width: 42, height: 42, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, alignItems: 'flex-start' },
  small: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: fs(13), lineHeight: fs(18) },
  amount: { fontFamily: fonts.bodyBold, fontSize: fs(20), lineHeight: fs(26) },
  text: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21) },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  button: {
    flexGrow: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: radius.sm,
    borderWidth: 1.5,
  },
  main: { flexBasis: '100%', backgroundColor: colors.primary },
  pressed: { opacity: 0.75 },
  label: { fontFamily: fonts.bodyBold, fontSize: fs(14) },
});
