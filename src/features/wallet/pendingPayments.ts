/**
 * The user's own payments that wait for their approval. They approve outside the app, and the system may close the app
 * meanwhile. The list is stored on the device, so that the payment stays visible and is not made twice.
 */
import { activeUid, onActiveUid } from '@/foundation/stores/account';
import { readList } from '@/foundation/stores/accountList';
import { flushPrefs, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { askService, followPayment, isWaiting, MAX_POLL_MS } from './payments';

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

/** Those of all accounts on this device that their payers may still approve. */
const stored = () => (readList(PREF) as PendingPayment[]).filter(({ since }) => Date.now() - since < MAX_POLL_MS);

/** Those of the active account that are known to be still waiting. */
export const pendingPayments = createStore<readonly PendingPayment[]>([]);
onActiveUid(() => pendingPayments.set([]));

const without = (all: readonly PendingPayment[], pid: string) => all.filter((one) => one.pid !== pid);

export function notePending(payment: PendingPayment): void {
  writePref(PREF, JSON.stringify([...without(stored(), payment.pid), payment]));
  // The app may be closed as soon as the payer's phone asks for the approval.
  flushPrefs();
  pendingPayments.set((all) => [...without(all, payment.pid), payment]);
}

export function dropPending(pid: string): void {
  const left = without(stored(), pid);
  writePref(PREF, left.length ? JSON.stringify(left) : '');
  pendingPayments.set((all) => (all.some((one) => one.pid === pid) ? without(all, pid) : all));
}

/** Shows the payments again that were pending when the app was closed, until they end or the payer took too long. */
export function resumePending(uid: string): void {
  for (const payment of stored()) {
    if (payment.uid !== uid) continue;
    const { pid } = payment;
    const ended = followPayment(pid, payment.since + MAX_POLL_MS - Date.now(), (news) => {
      // The app was closed before it could start the payment. The history would show it as one in progress. If the request to
      // start it was still on its way, it goes on, and the next poll says so.
      if (news.status === 'created') askService('cancel', pid).catch(() => {});
      else if (!isWaiting(news)) dropPending(pid);
      else if (!pendingPayments.get().some((one) => one.pid === pid)) notePending(payment);
    });
    // Who signs in again soon still has to approve it.
    ended.then(() => activeUid() === uid && dropPending(pid));
  }
}
