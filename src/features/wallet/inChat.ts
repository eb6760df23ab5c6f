/** Payment entries in the attachment menu of a chat. */

import type { PayBody } from '@/bubbles/contents';
import type { Attachment } from '@/features/chat';
import { callProcedure } from '@/foundation/backend/procedure';
import { withTimeout } from '@/foundation/errors';
import { activeUid } from '@/foundation/stores/account';
import { createStore } from '@/foundation/stores/store';
import { newId } from '@/foundation/text/ids';
import { chatInSight } from '@/messaging/list/chatInSight';
import { pay } from './pay';

const SHOP_MS = 4000;

/** Whether this person has a shop. A failed or slow request counts as no, because the backend checks again. */
export const isShop = (person: string): Promise<boolean> =>
  withTimeout(callProcedure<object | null>('business_info', { person }), SHOP_MS).then(
    (shop) => !!shop,
    () => false,
  );

/** Only direct chats offer these entries, because a payment has one receiver. */
const sending =
  (isProtected: boolean): Attachment =>
  (composer) => {
    const { t, partner, room } = composer.chat();
    if (!partner || !room.details || room.details.isGroup) return null;
    const open = async () => {
      const { conv, title, myId } = composer.chat();
      composer.open({ preparing: true });
      // Shops can only be paid with buyer protection.
      const protect = isProtected || (await isShop(partner.id));
      composer.open({ preparing: false });
      // The user may have opened another chat meanwhile, where the sheet would seem to pay that person.
      if (activeUid() !== myId || chatInSight() !== conv) return;
      pay({
        kind: 'p2p',
        payee: partner.id,
        conv,
        mid: newId(),
        title: protect ? t.protectedPayment : t.sendMoneyTo(title),
        to: title,
        editableAmount: true,
        protect,
        askWhat: protect,
      });
    };
    return isProtected
      ? { icon: 'shield', label: t.protectedPayment, onPress: open }
      : { icon: 'send', label: t.sendMoney, onPress: open };
  };

export const sendMoney = sending(false);
export const protectedPayment = sending(true);

/** While set, the chat shows the payment request form. `deliver` sends the finished request to that chat. */
export const openRequest = createStore<{ deliver: (pay: PayBody) => void } | null>(null);

export const requestMoney: Attachment = (composer) => {
  const { t, isNotes, room, myId } = composer.chat();
  // A shop sees its customers only under a code, so their requests leave out the name.
  const isCustomer = room.details?.kind === 'business' && room.details.shop !== myId;
  const open = () =>
    openRequest.set({
      deliver: (body) => composer.deliver({ kind: 'pay', pay: isCustomer ? { ...body, name: undefined } : body }),
    });
  return isNotes ? null : { icon: 'money', label: t.requestMoney, onPress: open };
};
