/**
 * Chat message about a payment. A user can send such a message with invented content, so the bubble relies on the
 * stored payment, and only if that names the same payer, payee and message.
 */
import { memo, useMemo } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { type MoneyBody, parseMoney } from '@/bubbles/contents';
import { inkOf } from '@/bubbles/ink';
import { money } from '@/foundation/text/money';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { fonts, fs } from '@/foundation/ui/theme';
import type { Dictionary } from '@/i18n/en';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import type { Message } from '@/messaging/types';
import { EscrowPanel } from './EscrowPanel';
import { getPayment, type PaymentRow } from './history';
import { isFinal, type PaymentStatus, paymentStatus } from './payments';
import { useLiveRow, usePaymentPolling } from './useLiveRow';

interface MoneyBubbleProps {
  message: Message;
  mine: boolean;
  myId?: string;
}

export const MoneyBubble = memo(function MoneyBubble(props: MoneyBubbleProps) {
  const { body } = props.message;
  const claim = useMemo(() => parseMoney(body), [body]);
  if (!claim) return <Text style={[styles.amount, { color: inkOf(props.mine).text }]}>💸</Text>;
  return <ClaimedPayment key={claim.pid} claim={claim} {...props} />;
});

/** 41 polls take about ten minutes. */
const MAX_POLLS = 41;

/** Held money is not final here: it will still be released or refunded. */
const hasEnded = ({ status }: PaymentRow): boolean => isFinal(status) && status !== 'held';

/** The payer of a payment is empty once they have deleted their account. */
const confirmsMessage = (row: PaymentRow, { message, mine, myId }: MoneyBubbleProps): boolean =>
  (row.payer ?? message.sender_id) === message.sender_id && row.mid === message.id && (mine || row.payee === myId);

function ClaimedPayment({ claim, ...props }: MoneyBubbleProps & { claim: MoneyBody }) {
  const { message, mine, myId } = props;
  const { t, lang } = useI18n();
  const ink = inkOf(mine);
  const [row, readAgain] = useLiveRow('payments', claim.pid, getPayment, message.conversation_id, hasEnded);
  const payment = row && confirmsMessage(row, props) ? row : null;
  const isUnverified = row !== undefined && !payment;
  usePaymentPolling(!!payment && !isFinal(payment.status), MAX_POLLS, () => paymentStatus(claim.pid).then(readAgain));

  const { protect, what, note } = claim;
  const isHeld = !!payment && protect === true && PROTECTED.includes(payment.status);
  const test = !isUnverified && (payment ?? claim).test === true ? ' · TEST' : '';
  const said = protect === true ? t.protectedPayment : t[mine ? 'youSentMoney' : 'sentYouMoney'];
  const { icon, text } = statusOf(isUnverified, payment?.status, mine, t);
  return (
    <View style={[styles.bubble, isHeld && styles.roomBelow]}>
      <View style={styles.head}>
        <View style={[styles.badge, { backgroundColor: ink.box }]}>
          <Icon name="money" size={22} color={ink.text} />
        </View>
        <View style={styles.words}>
          <Text style={[styles.small, { color: ink.soft }]}>{isHeld ? said + test : said}</Text>
          <Text style={[styles.amount, { color: ink.text }, isUnverified && styles.struck]}>
            {isolateNumber(money(payment?.amount ?? claim.amount, lang))}
          </Text>
        </View>
      </View>
      {!!what && <Text style={[styles.text, { color: ink.text }]}>{`🛍️ ${what.slice(0, 200)}`}</Text>}
      {!!note && note !== what && <Text style={[styles.text, { color: ink.text }]}>{note.slice(0, 500)}</Text>}
      {isHeld ? (
        <EscrowPanel paymentId={claim.pid} myId={myId} mine={mine} />
      ) : row === undefined ? (
        // Nothing is known yet, and most payments are long over.
        <Text style={styles.small}> </Text>
      ) : (
        <View style={styles.status}>
          <Icon name={icon} size={16} color={ink.soft} strokeWidth={2.2} />
          <Text style={[styles.small, { color: ink.soft }]}>{text + test}</Text>
        </View>
      )}
    </View>
  );
}

/** States in which the bubble shows the buyer protection: the money is or was held. */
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
  // Leaves room for the time of the message, which is at the end of this line or below the buttons.
  status: { flexDirection: 'row', alignItems: 'center', gap: 6, marginEnd: fs(68) },
  roomBelow: { paddingBottom: fs(18) },
});
