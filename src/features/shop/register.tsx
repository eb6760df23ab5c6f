import { kindViews } from '@/bubbles/slots';
import { CardYet, NothingYet } from '@/foundation/ui/lazyViews';
import { provide } from '@/shell/provided';
import { contactCards } from '@/shell/slots';
import { readBusiness, shopView } from './index';

const OrderBubble = shopView('OrderBubble', CardYet);

kindViews.add('order', {
  draw: ({ message, mine, myId }, onLongPress) => <OrderBubble {...{ message, mine, myId, onLongPress }} />,
});
contactCards.add('business', shopView('BusinessCard', NothingYet));
// `readBusiness` rejects when the request fails, so a short network failure does not hide the seller's market chats.
provide({ myBusiness: readBusiness });
