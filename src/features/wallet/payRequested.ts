/** Pays a request that was sent as a chat message. */

import type { PayBody } from '@/bubbles/contents';
import type { Dictionary } from '@/i18n/en';
import { startChat } from '@/messaging/chatService';
import { chatInSight } from '@/messaging/list/chatInSight';
import type { Message } from '@/messaging/types';
import { isShop } from './inChat';
import { pay } from './pay';

interface Asked {
  body: PayBody;
  /** Name of the requester as shown to the payer. */
  to?: string;
  isGroup: boolean;
  t: Dictionary;
}

export async function payRequested(message: Message, { body, to, isGroup, t }: Asked): Promise<void> {
  const { id: mid, sender_id: payee, conversation_id: conv } = message;
  const { amount, phone, note } = body;
  // Shops can only be paid with buyer protection. The message about the held money belongs to the chat with the shop.
  const isProtected = await isShop(payee);
  const paidIn = isProtected && isGroup ? await startChat(payee) : conv;
  // The user may have opened another chat meanwhile, where the sheet would seem to pay that person.
  if (chatInSight() !== conv) return;
  pay({
    kind: 'request',
    amount,
    payee,
    to,
    conv: paidIn,
    mid,
    details: { phone, ...(note && { note }) },
    protect: isProtected,
    askWhat: isProtected,
    title: isProtected ? t.protectedPayment : t.paymentRequest,
  });
}
