import type { Dictionary } from '@/i18n/en';
import type { OrderStatus } from './orders';

export function orderStatusText(status: OrderStatus, t: Dictionary): string {
  switch (status) {
    case 'placed':
      return t.orderPlaced;
    case 'accepted':
      return t.orderAccepted;
    case 'declined':
      return t.orderDeclined;
    case 'paid':
      return t.orderPaid;
    case 'shipped':
      return t.orderShipped;
    case 'delivered':
      return t.orderDelivered;
    case 'cancelled':
      return t.orderCancelled;
  }
}
