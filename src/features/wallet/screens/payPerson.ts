import { chatWith } from '@/features/people';
import { newId } from '@/foundation/text/ids';
import type { Dictionary } from '@/i18n/en';
import { isUnknownBlocked } from '@/messaging/chatService';
import { type PayRequest, pay } from '../pay';

interface Transfer extends Pick<PayRequest, 'amount' | 'protect' | 'onDone'> {
  id: string;
  name: string;
  note: string;
  /** The sheet was closed, whether or not something was paid. */
  onClose?: (conv: string) => void;
}

/** Asks for money to a person of the app; the chat with them tells of it. Rejects when there can be no such chat. */
export async function payPerson({ id, name, note, protect, onClose, ...rest }: Transfer, t: Dictionary): Promise<void> {
  const conv = await chatWith(id);
  pay({
    kind: 'p2p',
    payee: id,
    conv,
    mid: newId(),
    details: note ? { note } : {},
    title: protect ? t.protectedPayment : t.sendMoneyTo(name),
    to: name,
    protect,
    askWhat: protect,
    tellUnpaid: true,
    onClose: () => onClose?.(conv),
    ...rest,
  });
}

export const whyNot = (error: unknown, t: Dictionary): string =>
  isUnknownBlocked(error) ? t.unknownBlockedYou : t.actionFailed;
