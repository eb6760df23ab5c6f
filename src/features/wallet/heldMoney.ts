import { parseMoney } from '@/messages/contents';
import type { Message } from '@/messaging/types';
import type { PaymentRow } from './history';
import { knownRow } from './useLiveRow';

/** Both sides release, refund and dispute held money from its message, so the backend keeps the message. */
export function isHeldMoney({ id, kind, body }: Message): boolean {
  const claim = kind === 'money' ? parseMoney(body) : null;
  const payment = claim?.protect === true ? knownRow<PaymentRow>('payments', claim.pid) : null;
  // A payment that is still being collected will be held if the payer approves it.
  return payment?.mid === id && (payment.status === 'held' || payment.status === 'collecting');
}
