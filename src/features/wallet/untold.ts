/**
 * Payments whose chat message has yet to be sent. The payer approves outside the app,
 * and the system may close the app meanwhile, so this list is stored on the device.
 * An entry stays until its message is in the outbox or the payment has failed.
 */
import { logFailure } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { MoneyBody } from '@/messages/contents';
import { markPaid } from '@/messaging/messageService';
import { sendMoneyMessage } from './messages';
import { followPayment, isFinal, isPaid, type Payment, referenceOf } from './payments';

interface PendingAnnouncement {
  pid: string;
  uid: string;
  conv: string;
  mid: string;
  /** Id of the message that requested the money. Without its mark, the user could pay twice. */
  settles?: string;
  protect?: true;
  /** Time of creation in ms since the epoch. */
  since: number;
}

const PREF = 'untoldPayments';
/** How long the app polls a payment that the payer does not approve. */
export const MAX_POLL_MS = 1_200_000;
/** Protected money is held for a week. Both sides need its message for that long. */
const MAX_AGE_MS = 7 * 86_400_000;

function stored(): PendingAnnouncement[] {
  try {
    const value: unknown = JSON.parse(readPref(PREF, '[]'));
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

const keep = (list: readonly PendingAnnouncement[]) => writePref(PREF, list.length ? JSON.stringify(list) : '');
export const dropAnnouncement = (pid: string): void => keep(stored().filter((one) => one.pid !== pid));

export const queueAnnouncement = (payment: Omit<PendingAnnouncement, 'since'>): void =>
  keep([...stored().filter(({ pid }) => pid !== payment.pid), { ...payment, since: Date.now() }]);

/**
 * Id of the message that will announce the pending payment of this request, if there is one. Paying with the same id
 * again continues that payment instead of starting a second one.
 */
export const pendingMessageFor = (request: string): string | undefined =>
  stored().find(({ settles, uid }) => settles === request && uid === activeUid())?.mid;

/**
 * Sends the chat message about a completed payment, and drops a failed
 * one. `unpaid` also sends it for a pending payment.
 */
export async function announcePayment(payment: Payment, unpaid = false): Promise<void> {
  const pending = stored().find(({ pid }) => pid === payment.id);
  if (!pending) return;
  const hasFailed = payment.status === 'failed' || payment.status === 'cancelled';
  if (isPaid(payment) || (unpaid && !hasFailed)) {
    const { details: { what, note } = {}, amount = 0, test } = payment;
    const body: MoneyBody = {
      pid: payment.id,
      amount,
      test,
      ...(pending.protect && { protect: true }),
      ...(what && { what }),
      ...(note && { note }),
    };
    await sendMoneyMessage(pending.conv, pending.uid, pending.mid, body);
    if (pending.settles && isPaid(payment)) {
      await markPaid(pending.settles, referenceOf(payment.id)).catch((error: Error) => {
        // A deleted request needs no mark. Without this, each app start would send the message again.
        if (!error.message.includes('no such message')) throw error;
      });
    }
  } else if (!isFinal(payment.status)) return;
  dropAnnouncement(payment.id);
}

/** Resumes the payments that were pending when the app was closed. */
export function resumeAnnouncements(uid: string): void {
  const all = stored();
  const fresh = all.filter(({ since }) => Date.now() - since < MAX_AGE_MS);
  if (fresh.length !== all.length) keep(fresh);
  for (const { pid, uid: payer } of fresh) {
    if (payer !== uid) continue;
    followPayment(pid, MAX_POLL_MS)
      .then((payment) => payment && announcePayment(payment))
      .catch((error) => logFailure('Telling a chat of a payment', error));
  }
}
