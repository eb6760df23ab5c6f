/** How what a customer wants reaches the seller: as an order, or as a question in their chat. */
import { getOrder, placeOrder, sendOrderMessage } from '@/features/wallet';
import { isOfflineError, logFailure } from '@/foundation/errors';
import { newId } from '@/foundation/text/ids';
import { startBusinessChat } from '@/messaging/chatService';
import { enqueue } from '@/messaging/outbox/outbox';
import { priceLabel } from '../labels';
import type { Product } from '../products';
import { type CartLine, countOf, orderNote } from './cart';

/** What was sent of a cart and got no answer, with the ids of these orders. */
export type Unanswered = Map<string, string>;

/**
 * Gives the screen on which the order can be seen. Rejects when there is none, or when nobody knows: `unanswered` makes the
 * same cart the same order when it is sent again, however much later.
 */
export async function sendOrder(
  uid: string,
  seller: string,
  lines: readonly CartLine[],
  delivery: { note: string; address: string },
  unanswered: Unanswered,
): Promise<`/${string}`> {
  const wanted = lines.map(({ product, qty }) => ({ product: product.id, qty }));
  const wish = [seller, wanted, orderNote(lines, delivery.note), delivery.address.trim()] as const;
  const key = JSON.stringify(wish);
  const oid = unanswered.get(key) ?? newId();
  unanswered.set(key, oid);
  try {
    await placeOrder(oid, ...wish);
  } catch (error) {
    if (!isOfflineError(error) || !(await getOrder(oid).catch(() => null))) throw error;
  }
  unanswered.delete(key);
  try {
    const order = await getOrder(oid);
    const conv = order?.conversation_id;
    if (conv) {
      const first = lines[0]!.product.name;
      await sendOrderMessage(conv, uid, { oid, total: order.total, n: countOf(lines), first });
      return `/chat/${conv}`;
    }
  } catch (error) {
    logFailure('Telling a chat of an order', error);
  }
  return `/order/${oid}`;
}

/** Writes to the seller about one product; gives the chat. */
export async function askAbout(
  uid: string,
  product: Product,
  lang: string,
  { emoji, question }: { emoji: string; question: string },
): Promise<string> {
  const conv = await startBusinessChat(product.owner);
  const price = priceLabel(product, lang);
  await enqueue({
    id: newId(),
    conversation_id: conv,
    sender_id: uid,
    kind: 'text',
    body: `${emoji} *${product.name}*${price && ` · ${price}`}\n${question}`,
    created_at: new Date().toISOString(),
  });
  return conv;
}
