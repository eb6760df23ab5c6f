/** What a payment takes after the payer has confirmed it. It goes on when the sheet is closed. */
import { logFailure } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import type { PayMark } from '@/messaging/types';
import type { PayRequest } from './pay';
import { createPayment, followPayment, isFinal, isPaid, type Payment, runPayment } from './payments';
import { FOLLOW_MS, forgetUntold, noteUntold, tellChat } from './untold';

export interface Confirmed {
  amount: number;
  fromPhone: string;
  what?: string;
}

/** Requests that were paid here, by message: the chat may hear later of the mark that the backend makes. */
export const paidHere = createStore<ReadonlyMap<string, Pick<PayMark, 'paid_at' | 'reference'>>>(new Map());

/** Shows the request as paid; gives the reference that stands there. */
export function noteRequestPaid(mid: string, paymentId: string): string {
  const reference = `RUZU-${paymentId.slice(0, 6).toUpperCase()}`;
  paidHere.set((all) => new Map(all).set(mid, { paid_at: new Date().toISOString(), reference }));
  return reference;
}

/** Gives the payment as it is when it has ended or the payer took too long. Rejects when it was refused. */
export async function carryOut(
  request: PayRequest,
  { amount, fromPhone, what }: Confirmed,
  onUpdate: (payment: Payment) => void,
): Promise<Payment> {
  const { kind, conv, mid, protect, create, onDone } = request;
  const details = { ...request.details, ...(what && { what }) };
  const pid = create
    ? await create(fromPhone, amount)
    : await createPayment({ ...request, amount, fromPhone, details });
  const uid = activeUid();
  if (kind === 'p2p' && conv && mid && uid) noteUntold({ pid, uid, conv, mid, ...(protect && { protect }) });

  const settle = async (payment: Payment, tellUnpaid?: boolean) => {
    // A queue that can't be stored must not make a payment look failed; it is told at the next start.
    await tellChat(payment, tellUnpaid).catch(() => {});
    if (!isPaid(payment)) return;
    if (kind === 'request' && mid) noteRequestPaid(mid, pid);
    try {
      onDone?.(payment);
    } catch (error) {
      // It would look as if nothing had been paid, and be paid again.
      logFailure('After a payment', error);
    }
  };

  const payment = await runPayment(pid, onUpdate).catch((refusal) => {
    forgetUntold(pid);
    throw refusal;
  });
  await settle(payment, request.tellUnpaid);
  if (!isFinal(payment.status)) {
    const ended = followPayment(pid, FOLLOW_MS);
    ended.then((last) => last && settle(last));
    request.onPending?.(ended);
  }
  return payment;
}
