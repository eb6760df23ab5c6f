import { parseMoney } from '@/bubbles/contents';
import type { Message } from '@/messaging/types';
import type { PaymentRow } from './history';
import type { PaymentStatus } from './payments';
import { knownRow } from './useLiveRow';

const KEPT: readonly PaymentStatus[] = ['held', 'paying_out', 'refunding'];

/** Both sides release, refund and dispute held money from its message, so the backend keeps the message for them. */
export function isHeldMoney({ id, kind, body }: Message): boolean {
  const claim = kind === 'money' ? parseMoney(body) : null;
  const payment = claim?.protect === true ? knownRow<PaymentRow>('payments', claim.pid) : null;
  return payment?.mid === id && KEPT.includes(payment.status);
}
