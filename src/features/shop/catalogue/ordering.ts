/** Sends a customer's order, or a question about a product, to the seller. */
import { getOrder, placeOrder, sendOrderMessage } from '@/features/wallet';
import { isOfflineError, logFailure } from '@/foundation/errors';
import type { Path } from '@/foundation/links/path';
import { newId } from '@/foundation/text/ids';
import { startBusinessChat } from '@/messaging/chatService';
import { enqueue } from '@/messaging/outbox/outbox';
import { priceLabel } from '../labels';
import type { Product } from '../products';
import { type CartLine, countOf, orderNote } from './cart';

/** Ids of orders that were sent without getting a response, by the content of the cart. */
export type Unanswered = Map<string, string>;

/**
 * Places an order and resolves to the path of the screen that shows it. Rejects when the order failed or its fate is
 * unknown. A retry of the same cart then takes its id from `unanswered`, so that it creates no second order.
 */
export async function sendOrder(
  uid: string,
  seller: string,
  lines: readonly CartLine[],
  delivery: { note: string; address: string },
  unanswered: Unanswered,
): Promise<Path> {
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

/** Sends the seller a question about a product. Resolves to the chat's id. */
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
