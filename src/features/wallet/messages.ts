/** Sends the chat messages about payments, payment requests and orders. */
import { newId } from '@/foundation/text/ids';
import type { MoneyBody, OrderBody, PayBody } from '@/messages/contents';
import { enqueue } from '@/messaging/outbox/outbox';
import type { MessageKind } from '@/messaging/types';

/** Resolves once the message is safely queued. Rejects when `uid` is not the signed-in user. */
const send = (kind: MessageKind, conv: string, uid: string, body: object, id = newId()): Promise<void> =>
  enqueue({
    id,
    conversation_id: conv,
    sender_id: uid,
    kind,
    body: JSON.stringify(body),
    created_at: new Date().toISOString(),
  });

/** `mid` is the message id stored with the payment. Sending again with the same id creates no second message. */
export const sendMoneyMessage = (conv: string, uid: string, mid: string, body: MoneyBody) =>
  send('money', conv, uid, body, mid);
export const sendOrderMessage = (conv: string, uid: string, body: OrderBody) => send('order', conv, uid, body);
export const sendPayRequest = (conv: string, uid: string, body: PayBody) => send('pay', conv, uid, body);
