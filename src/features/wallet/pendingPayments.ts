/**
 * The user's own payments that wait for their approval. They approve outside the app, and the system may close the app
 * meanwhile. The list is stored on the device, so that the payment stays visible and is not made twice.
 */
import { onActiveUid } from '@/foundation/stores/account';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { followPayment, isWaiting, MAX_POLL_MS } from './payments';

interface PendingPayment {
  pid: string;
  uid: string;
  amount: number;
  /** The chat or the order that shows the payment. */
  conv?: string;
  order?: string;
  /** Time of creation in ms since the epoch. */
  since: number;
}

const PREF = 'pendingPayments';

function stored(): PendingPayment[] {
  try {
    const value: unknown = JSON.parse(readPref(PREF, '[]'));
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

/** Those of the active account that are known to be still waiting. */
export const pendingPayments = createStore<readonly PendingPayment[]>([]);
onActiveUid(() => pendingPayments.set([]));

const without = <One extends PendingPayment>(all: readonly One[], pid: string) => all.filter((one) => one.pid !== pid);
const isRecent = ({ since }: PendingPayment) => Date.now() - since < MAX_POLL_MS;

export function notePending(payment: PendingPayment): void {
  writePref(PREF, JSON.stringify([...without(stored().filter(isRecent), payment.pid), payment]));
  pendingPayments.set((all) => [...without(all, payment.pid), payment]);
}

export function dropPending(pid: string): void {
  const left = without(stored().filter(isRecent), pid);
  writePref(PREF, left.length ? JSON.stringify(left) : '');
  pendingPayments.set((all) => (all.some((one) => one.pid === pid) ? without(all, pid) : all));
}

/** Shows the payments again that were pending when the app was closed, until they end. */
export function resumePending(uid: string): void {
  for (const payment of stored()) {
    if (payment.uid !== uid) continue;
    const { pid } = payment;
    if (!isRecent(payment)) dropPending(pid);
    followPayment(pid, payment.since + MAX_POLL_MS - Date.now(), (news) => {
      // A payment that was never started asks for no approval.
      if (!isWaiting(news) || news.status === 'created') dropPending(pid);
      else if (!pendingPayments.get().some((one) => one.pid === pid)) notePending(payment);
    });
  }
}
