/**
 * A message that tells of a payment. Anybody can write one, so what was really paid comes from the payment itself, which names
 * its payer, its payee and this one message.
 */
import { memo, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { money } from '@/foundation/text/money';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { fonts, fs } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { inOrder } from '@/i18n/inOrder';
import { type MoneyBody, parseMoney } from '@/messages/contents';
import { inkOf } from '@/messages/ink';
import type { Message } from '@/messaging/types';
import { EscrowPanel } from './EscrowPanel';
import { getPayment, type PaymentRow } from './history';
import { isFinal, type PaymentStatus, paymentStatus } from './payments';
import { useLiveRow, useNudge } from './useLiveRow';

interface MoneyBubbleProps {
  message: Message;
  mine: boolean;
  myId?: string;
}

export const MoneyBubble = memo(function MoneyBubble(props: MoneyBubbleProps) {
  const { body } = props.message;
  const told = useMemo(() => parseMoney(body), [body]);
  if (!told) return <Text style={[styles.amount, { color: inkOf(props.mine).text }]}>💸</Text>;
  return <ToldPayment key={told.pid} told={told} {...props} />;
});

/** The words for it take ten minutes to come at the longest. */
const MOST_NUDGES = 41;

/** Held money counts as not ended, since it will still be released or refunded. */
const hasEnded = ({ status }: PaymentRow): boolean => isFinal(status) && status !== 'held';

const isBorneOut = (row: PaymentRow, { message, mine, myId }: MoneyBubbleProps): boolean =>
  !!row.payer && row.payer === message.sender_id && row.mid === message.id && (mine || row.payee === myId);

function ToldPayment({ told, ...props }: MoneyBubbleProps & { told: MoneyBody }) {
  const { message, mine, myId } = props;
  const { t, lang } = useI18n();
  const ink = inkOf(mine);
  const [row, readAgain] = useLiveRow('payments', told.pid, getPayment, message.conversation_id, hasEnded);
  const payment = row && isBorneOut(row, props) ? row : null;
  const isFalse = row !== undefined && !payment;
  useNudge(!!payment && !isFinal(payment.status), MOST_NUDGES, () => paymentStatus(told.pid).then(readAgain));

  const { protect, what, note } = told;
  const isHeld = !!payment && protect === true && PROTECTED.includes(payment.status);
  const test = !isFalse && (payment ?? told).test === true ? ' · TEST' : '';
  const said = protect === true ? t.protectedPayment : t[mine ? 'youSentMoney' : 'sentYouMoney'];
  const { icon, text } = statusOf(isFalse, payment?.status, mine, t);
  return (
    <View style={[styles.bubble, isHeld && styles.roomBelow]}>
      <View style={styles.head}>
        <View style={[styles.badge, { backgroundColor: ink.box }]}>
          <Icon name="money" size={22} color={ink.text} />
        </View>
        <View style={styles.words}>
          <Text style={[styles.small, { color: ink.soft }]}>{isHeld ? said + test : said}</Text>
          <Text style={[styles.amount, { color: ink.text }, isFalse && styles.struck]}>
            {inOrder(money(payment?.amount ?? told.amount, lang))}
          </Text>
        </View>
      </View>
      {!!what && <Text style={[styles.text, { color: ink.text }]}>{`🛍️ ${what.slice(0, 200)}`}</Text>}
      {!!note && <Text style={[styles.text, { color: ink.text }]}>{note.slice(0, 500)}</Text>}
      {isHeld ? (
        <EscrowPanel paymentId={told.pid} myId={myId} mine={mine} />
      ) : (
        <View style={styles.status}>
          <Icon name={icon} size={16} color={ink.soft} strokeWidth={2.2} />
          <Text style={[styles.small, { color: ink.soft }]}>{text + test}</Text>
        </View>
      )}
    </View>
  );
}

/** States of a payment that shows its buyer protection: the money is held, or was. */
const PROTECTED: PaymentStatus[] = ['held', 'completed', 'refunded', 'paying_out', 'refunding'];

function statusOf(
  isFalse: boolean,
  status: PaymentStatus | undefined,
  mine: boolean,
  t: Dictionary,
): { icon: IconName; text: string } {
  if (isFalse) return { icon: 'alert', text: t.paymentUnverified };
  switch (status) {
    case 'completed':
      return { icon: 'checkCircle', text: mine ? t.moneySent : t.moneyReceived };
    case 'failed':
    case 'cancelled':
      return { icon: 'alert', text: t.payStatusFailed };
    case 'refunding':
    case 'refunded':
      return { icon: 'clock', text: t.payStatusRefunded };
    default:
      return { icon: 'clock', text: t.payStatusPending };
  }
}

const styles = StyleSheet.create({
  bubble: { width: 250, maxWidth: '100%', gap: 8 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  badge: { width: 42, height: 42, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, alignItems: 'flex-start' },
  small: { flexShrink: 1, fontFamily: fonts.bodyMedium, fontSize: fs(13), lineHeight: fs(18) },
  amount: { fontFamily: fonts.bodyBold, fontSize: fs(20), lineHeight: fs(26) },
  struck: { textDecorationLine: 'line-through', opacity: 0.6 },
  text: { fontFamily: fonts.body, fontSize: fs(15), lineHeight: fs(21) },
  // The time of the message stands at its end, or below buttons.
  status: { flexDirection: 'row', alignItems: 'center', gap: 6, marginEnd: fs(68) },
  roomBelow: { paddingBottom: fs(18) },
});
