/** Asks the payer for money. One sheet for the whole app does it; any screen opens it with `pay`. */
import { createStore } from '@/foundation/stores/store';
import type { PayDetails, Payment, PaymentKind } from './payments';

export interface PayRequest {
  kind: Exclude<PaymentKind, 'tontine'>;
  title: string;
  /** Whole FCFA. */
  amount?: number;
  /** The payer says how much. */
  editableAmount?: boolean;
  /** Who is paid, as the payer reads it, and the user that it is. */
  to?: string;
  payee?: string;
  details?: PayDetails;
  /** The chat that it belongs to. */
  conv?: string;
  /** In a chat: the id that the message about it will have, from `newId`. For "request": the message that asked. */
  mid?: string;
  order?: string;
  /** The mini app that asks. */
  app?: string;
  /** The money waits until the buyer has what was bought. */
  protect?: boolean;
  /** The payer says what is bought; it becomes `details.what`. */
  askWhat?: boolean;
  /** The chat hears of it also when the payer takes too long to approve it. */
  tellUnpaid?: boolean;
  /** Makes the payment in another way than usual; gives its id. */
  create?: (fromPhone: string, amount: number) => Promise<string>;
  /** Called once, when it is paid or held for the buyer: up to 20 minutes after the sheet has closed. */
  onDone?: (payment: Payment) => void;
  /**
   * The payer takes so long that the sheet can be closed while the payment goes on. `ended` tells how it ended, or what is known
   * after 20 minutes.
   */
  onPending?: (ended: Promise<Payment | null>) => void;
  /** However it ended. */
  onClose?: () => void;
}

/** `count` tells the openings apart: each starts anew. */
export const openPayment = createStore<{ request: PayRequest; count: number } | null>(null);
let count = 0;

/** False when another payment is being asked for: it is not disturbed. */
export function pay(request: PayRequest): boolean {
  if (openPayment.get()) return false;
  count += 1;
  openPayment.set({ request, count });
  return true;
}

export function closePayment(): void {
  const held = openPayment.get();
  openPayment.set(null);
  held?.request.onClose?.();
}
