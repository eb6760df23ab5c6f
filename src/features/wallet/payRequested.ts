/** Pays a request that was sent as a chat message. */
import { newId } from '@/foundation/text/ids';
import type { Dictionary } from '@/i18n/en';
import type { PayBody } from '@/messages/contents';
import { startChat } from '@/messaging/chatService';
import { chatInSight } from '@/messaging/list/chatInSight';
import type { Message } from '@/messaging/types';
import { isShop } from './inChat';
import { pay } from './pay';
import { pendingMessageFor } from './untold';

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
  const isProtected = await isShop(payee);
  const paidIn = isProtected && isGroup ? await startChat(payee) : conv;
  // The user may have opened another chat meanwhile, where the sheet would seem to pay that person.
  if (chatInSight() !== conv) return;
  if (!isProtected) {
    const details = { phone, ...(note && { note }) };
    pay({ kind: 'request', amount, payee, to, conv, mid, details, title: t.paymentRequest });
    return;
  }
  // Shops can only be paid with buyer protection. A separate message about
  // the held money lets both sides release, refund or dispute it.
  pay({
    kind: 'p2p',
    amount,
    payee,
    to,
    conv: paidIn,
    mid: pendingMessageFor(mid) ?? newId(),
    settles: mid,
    protect: true,
    askWhat: true,
    title: t.protectedPayment,
  });
}
