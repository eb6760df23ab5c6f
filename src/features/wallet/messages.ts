/** Sends the chat messages about payment requests and orders. The backend writes those about payments. */

import type { OrderBody, PayBody } from '@/bubbles/contents';
import { newId } from '@/foundation/text/ids';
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

/** The message has the order's id, so that an order gets only one card however often it was looked up. */
export const sendOrderMessage = (conv: string, uid: string, body: OrderBody) =>
  send('order', conv, uid, body, body.oid);
export const sendPayRequest = (conv: string, uid: string, body: PayBody) => send('pay', conv, uid, body);
