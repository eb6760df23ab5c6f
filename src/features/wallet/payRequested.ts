/** Pays in the app what a message in a chat asks for. */
import { newId } from '@/foundation/text/ids';
import type { Dictionary } from '@/i18n/en';
import type { PayBody } from '@/messages/contents';
import { startChat } from '@/messaging/chatService';
import { markPaid } from '@/messaging/messageService';
import type { Message } from '@/messaging/types';
import { noteRequestPaid } from './carryOut';
import { isShop } from './inChat';
import { pay } from './pay';

interface Asked {
  body: PayBody;
  /** Who asks, as the payer reads it. */
  to?: string;
  isGroup: boolean;
  t: Dictionary;
}

export async function payRequested(message: Message, { body, to, isGroup, t }: Asked): Promise<void> {
  const { id: mid, sender_id: payee, conversation_id: conv } = message;
  const { amount, phone, note } = body;
  if (!(await isShop(payee))) {
    const details = { phone, ...(note && { note }) };
    pay({ kind: 'request', amount, payee, to, conv, mid, details, title: t.paymentRequest });
    return;
  }
  // A shop is paid with protection alone. The money is held then, and a message of its own lets both decide about it.
  pay({
    kind: 'p2p',
    amount,
    payee,
    to,
    conv: isGroup ? await startChat(payee) : conv,
    mid: newId(),
    protect: true,
    askWhat: true,
    title: t.protectedPayment,
    onDone: ({ id }) => void markPaid(mid, noteRequestPaid(mid, id)).catch(() => {}),
  });
}
