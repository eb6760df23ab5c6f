import type { Order } from '@/features/wallet';

/**
 * Counts the seller's orders that need attention. An accepted order
 * without payment counts as both "to deliver" and "unpaid".
 */
export function ordersWaiting(orders: readonly Order[], seller: string) {
  const count = (waits: (order: Order) => boolean) =>
    orders.filter((order) => order.seller === seller && waits(order)).length;
  return {
    toAnswer: count(({ status }) => status === 'placed'),
    toDeliver: count(({ status }) => ['accepted', 'paid', 'shipped'].includes(status)),
    unpaid: count(({ status, paid }) => status === 'accepted' && !paid),
  };
}
