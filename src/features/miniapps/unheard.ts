/**
 * Payments of which a mini app's page has not heard yet. It may be closed before a payment ends, and its next page must
 * still learn that the user has paid for a ticket.
 */
import { parseList } from '@/foundation/stores/accountList';
import { readStored, store } from './storage';

export interface Unheard {
  /** The payment's id. */
  id: string;
  amount: number;
  description: string;
}

const MOST = 20;

/** `app` is the mini app's id. No page can reach the text with this name, because the names of theirs contain a dot. */
export const unheard = (app: string): readonly Unheard[] => parseList(readStored(app)) as Unheard[];

export function forgetUnheard(app: string, id: string): void {
  const all = unheard(app);
  const left = all.filter((one) => one.id !== id);
  if (left.length < all.length) store(app, JSON.stringify(left));
}

export function noteUnheard(app: string, payment: Unheard): void {
  const others = unheard(app).filter(({ id }) => id !== payment.id);
  store(app, JSON.stringify([payment, ...others].slice(0, MOST)));
}
