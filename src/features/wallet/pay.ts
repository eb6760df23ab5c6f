/** Opens the payment sheet. The app has a single one, which any screen opens with `pay`. */
import { createStore } from '@/foundation/stores/store';
import type { PayDetails, Payment, PaymentKind } from './payments';

export interface PayRequest {
  kind: Exclude<PaymentKind, 'tontine'>;
  title: string;
  /** Whole FCFA. */
  amount?: number;
  /** Lets the payer enter the amount. */
  editableAmount?: boolean;
  /** Name of the receiver as shown to the payer. `payee` is the receiver's user id. */
  to?: string;
  payee?: string;
  details?: PayDetails;
  /** The chat in which the payment is made. */
  conv?: string;
  /**
   * Id for the chat message about the payment, from `newId`. For kind
   * "request": id of the message that requests the money.
   */
  mid?: string;
  /** For kind "p2p": id of the message that requested the money. It is marked as paid once the payment succeeds. */
  settles?: string;
  order?: string;
  /** The mini app that requests the payment. */
  app?: string;
  /** Holds the money until the buyer confirms receipt. */
  protect?: boolean;
  /** Asks the payer what they are buying. The answer becomes `details.what`. */
  askWhat?: boolean;
  /** Sends the chat message even if the payer takes too long to approve the payment. */
  announceUnpaid?: boolean;
  /** Replaces the default way to create the payment. Resolves to the payment's id. */
  create?: (fromPhone: string, amount: number) => Promise<string>;
  /** Called once, when the payment is completed or held: up to 20 minutes after the sheet has closed. */
  onDone?: (payment: Payment) => void;
  /**
   * Called when the payer takes so long that the sheet can be closed while the payment continues. `ended` resolves to
   * the final state, or to the last known one after 20 minutes.
   */
  onPending?: (ended: Promise<Payment | null>) => void;
  /** Called when the sheet closes, whatever the outcome. */
  onClose?: () => void;
}

/** `count` serves as React key, so that each opening starts with a fresh form. */
export const openPayment = createStore<{ request: PayRequest; count: number } | null>(null);
let count = 0;

/** Returns false, and changes nothing, while another payment is open. */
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
