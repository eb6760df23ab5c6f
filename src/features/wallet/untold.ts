/**
 * Payments that their chat has yet to hear of. Whoever approves one on the phone has left the app, which may be ended
 * meanwhile; so they are kept on this device until the message is in the outbox or nothing was paid.
 */
import { logFailure } from '@/foundation/errors';
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { MoneyBody } from '@/messages/contents';
import { sendMoneyMessage } from './messages';
import { followPayment, isFinal, isPaid, type Payment } from './payments';

interface Untold {
  pid: string;
  uid: string;
  conv: string;
  mid: string;
  protect?: true;
  /** In ms. */
  since: number;
}

const PREF = 'untoldPayments';
/** How long a payment that nobody approves is looked after. */
export const FOLLOW_MS = 1_200_000;
const DAY = 86_400_000;

function stored(): Untold[] {
  try {
    const value: unknown = JSON.parse(readPref(PREF, '[]'));
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

const keep = (list: readonly Untold[]) => writePref(PREF, list.length ? JSON.stringify(list) : '');
export const forgetUntold = (pid: string): void => keep(stored().filter((one) => one.pid !== pid));

export const noteUntold = (payment: Omit<Untold, 'since'>): void =>
  keep([...stored().filter(({ pid }) => pid !== payment.pid), { ...payment, since: Date.now() }]);

/** Tells the chat of a payment that was made, and forgets one that was not. `unpaid`: also of one that may still come. */
export async function tellChat(payment: Payment, unpaid = false): Promise<void> {
  const told = stored().find(({ pid }) => pid === payment.id);
  if (!told) return;
  const hasFailed = payment.status === 'failed' || payment.status === 'cancelled';
  if (isPaid(payment) || (unpaid && !hasFailed)) {
    const { details: { what, note } = {}, amount = 0, test } = payment;
    const body: MoneyBody = {
      pid: payment.id,
      amount,
      test,
      ...(told.protect && { protect: true }),
      ...(what && { what }),
      ...(note && { note }),
    };
    await sendMoneyMessage(told.conv, told.uid, told.mid, body);
  } else if (!isFinal(payment.status)) return;
  forgetUntold(payment.id);
}

/** Goes on with those that the end of the app had interrupted. */
export function tellLate(uid: string): void {
  const all = stored();
  const fresh = all.filter(({ since }) => Date.now() - since < DAY);
  if (fresh.length !== all.length) keep(fresh);
  for (const { pid, uid: payer } of fresh) {
    if (payer !== uid) continue;
    followPayment(pid, FOLLOW_MS)
      .then((payment) => payment && tellChat(payment))
      .catch((error) => logFailure('Telling a chat of a payment', error));
  }
}
