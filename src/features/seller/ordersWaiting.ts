import type { Order } from '@/features/wallet';

/** How many of a seller's orders wait for something. One that was accepted and not paid is both to deliver and unpaid. */
export function ordersWaiting(orders: readonly Order[], seller: string) {
  const count = (waits: (order: Order) => boolean) =>
    orders.filter((order) => order.seller === seller && waits(order)).length;
  return {
    toAnswer: count(({ status }) => status === 'placed'),
    toDeliver: count(({ status }) => ['accepted', 'paid', 'shipped'].includes(status)),
    unpaid: count(({ status, paid }) => status === 'accepted' && !paid),
  };
}
