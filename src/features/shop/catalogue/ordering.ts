/** How what a customer wants reaches the seller: as an order, or as a question in their chat. */
import { getOrder, placeOrder, sendOrderMessage } from '@/features/wallet';
import { logFailure } from '@/foundation/errors';
import { newId } from '@/foundation/text/ids';
import { startBusinessChat } from '@/messaging/chatService';
import { enqueue } from '@/messaging/outbox/outbox';
import { priceLabel } from '../labels';
import type { Product } from '../products';
import { type CartLine, countOf, orderNote } from './cart';

/** Gives the screen on which the order can be seen. Rejects only when there is none: whoever tries again orders once. */
export async function sendOrder(
  uid: string,
  seller: string,
  lines: readonly CartLine[],
  delivery: { note: string; address: string },
): Promise<`/${string}`> {
  const wanted = lines.map(({ product, qty }) => ({ product: product.id, qty }));
  const oid = await placeOrder(seller, wanted, orderNote(lines, delivery.note), delivery.address.trim());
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
