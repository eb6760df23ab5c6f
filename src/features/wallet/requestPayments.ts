/**
 * Payments of requests from this device that the chat doesn't show yet. The payer approves outside the app, which may be
 * closed or offline by then. Until the backend's own mark arrives, the chat must not ask for the money again.
 */
import { useEffect, useEffectEvent } from 'react';
import { createAccountList } from '@/foundation/stores/accountList';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import type { IsoTime, PayMark } from '@/messaging/types';
import { type Payment, type PaymentStatus, paymentStatus, referenceOf } from './payments';
import { usePaymentPolling } from './useLiveRow';

interface RequestPayment {
  /** The message that asks for the money. */
  mid: string;
  pid: string;
  amount: number;
  at: IsoTime;
  isPaid: boolean;
}

const payments = createAccountList('requestPayments', (one): one is RequestPayment => {
  const { mid, pid } = (one ?? {}) as Partial<RequestPayment>;
  return typeof mid === 'string' && typeof pid === 'string';
});

/** Nothing was taken, or it was given back. A payment that has not started by now never will. */
const OPEN: readonly PaymentStatus[] = ['created', 'failed', 'cancelled', 'refunded'];

export const forgetRequestPayment = (mid: string): void =>
  payments.set((all) => (all.some((one) => one.mid === mid) ? all.filter((one) => one.mid !== mid) : all));

export function noteRequestPayment(mid: string, amount: number, { id, status }: Pick<Payment, 'id' | 'status'>): void {
  if (OPEN.includes(status)) {
    forgetRequestPayment(mid);
    return;
  }
  const isPaid = status === 'completed' || status === 'held';
  payments.set((all) => {
    const old = all.find((one) => one.mid === mid);
    if (old?.pid === id && old.isPaid === isPaid) return all;
    return [...all.filter((one) => one !== old), { mid, pid: id, amount, at: new Date().toISOString(), isPaid }];
  });
}

/** Ten minutes. */
const MAX_POLLS = 41;

/** What this device knows of the user's payment of a request. `isMarked`: the backend's mark has arrived and counts. */
export function useRequestPayment(
  mid: string,
  isMarked: boolean,
): Pick<PayMark, 'paid_at' | 'reference' | 'amount'> | undefined {
  const own = payments.use((all) => all.find((one) => one.mid === mid));
  const isNeeded = !!own && !isMarked;
  const ask = async () => own && noteRequestPayment(mid, own.amount, await paymentStatus(own.pid));
  const askAgain = useEffectEvent(() => void ask().catch(() => {}));
  usePaymentPolling(isNeeded, MAX_POLLS, ask);
  useEffect(() => (isNeeded ? onNetworkBack(askAgain) : undefined), [isNeeded]);
  useEffect(() => {
    if (own && isMarked) forgetRequestPayment(mid);
  }, [own, isMarked, mid]);
  return isNeeded
    ? { paid_at: own.at, reference: own.isPaid ? referenceOf(own.pid) : '', amount: own.amount }
    : undefined;
}
