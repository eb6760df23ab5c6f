/** Shop orders: what was bought, and the state of the order. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import type { IsoTime } from '@/messaging/types';
import type { PaymentStatus } from './payments';
import { readTogether } from './readTogether';

export type OrderStatus = 'placed' | 'accepted' | 'declined' | 'paid' | 'shipped' | 'delivered' | 'cancelled';

export interface Order {
  id: string;
  buyer: string | null;
  seller: string | null;
  conversation_id: string | null;
  items: { product: string; name: string; qty: number; price: number }[];
  total: number;
  note: string;
  address: string;
  status: OrderStatus;
  paid: boolean;
  created_at: IsoTime;
  updated_at: IsoTime;
  delivery: { mode?: 'self' | 'courier'; courier_name?: string; courier_phone?: string; packed_at?: IsoTime };
}

const COLUMNS =
  'id, buyer, seller, conversation_id, items, total, note, address, status, paid, created_at, updated_at, delivery';

/** Null when the order does not exist or this user may not read it. Rejects when the request fails. */
export const getOrder = readTogether<Order>('id', async (ids) => {
  const { data } = await supabase
    .from('orders')
    .select(COLUMNS)
    .in('id', ids)
    .overrideTypes<Order[], { merge: false }>()
    .throwOnError();
  return data;
});

/** Orders in which the user is the buyer or the seller, newest first. */
export async function myOrders(uid: string): Promise<Order[]> {
  const { data } = await supabase
    .from('orders')
    .select(COLUMNS)
    // Needed for support staff: the row policy also lets them read the disputed orders of others.
    .or(`buyer.eq.${uid},seller.eq.${uid}`)
    .order('created_at', { ascending: false })
    .limit(50)
    .overrideTypes<Order[], { merge: false }>()
    .throwOnError();
  return data;
}

async function newestPayment(orderId: string, states: PaymentStatus[]) {
  const { data } = await supabase
    .from('payments')
    .select('id, test')
    .eq('order_id', orderId)
    .in('status', states)
    .order('created_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError();
  return data;
}

/** Id of the payment whose money is or was held for this order. */
export const orderPayment = async (orderId: string): Promise<string | null> =>
  (await newestPayment(orderId, ['held', 'completed', 'paying_out', 'refunding', 'refunded']))?.id ?? null;

/** Whether the order was paid in test mode, without real money. */
export const orderPaidInTest = async (orderId: string): Promise<boolean> =>
  !!(await newestPayment(orderId, ['held', 'completed', 'paying_out']))?.test;

/** The backend takes names and prices from the shop. A retry with the same `oid` creates no second order. */
export const placeOrder = (
  oid: string,
  sellerId: string,
  lines: { product: string; qty: number }[],
  note: string,
  address: string,
): Promise<string> => callProcedure('order_place', { oid, seller_id: sellerId, lines, note, address });

export const updateOrder = (oid: string, next: OrderStatus) => callProcedure('order_update', { oid, next });
export const packOrder = (oid: string) => callProcedure('order_pack', { oid });
export const shipOrder = (oid: string, mode: 'self' | 'courier', courier_name = '', courier_phone = '') =>
  callProcedure('order_ship', { oid, mode, courier_name, courier_phone });
