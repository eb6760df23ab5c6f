/** The seller's orders as the desk uses them, and the customers who placed them. */
import { ORDER_FIELDS, type Order, type OrderStatus } from '@/features/shop';
import { supabase } from '@/foundation/backend/backend';
import { columnsOf } from '@/foundation/backend/columns';
import { onActiveUid } from '@/foundation/stores/account';
import { toMs } from '@/i18n/times';
import type { IsoTime } from '@/messaging/types';

/** The desk filters and sums orders in memory, so it shows no more than this. */
export const DESK_ORDER_LIMIT = 1000;
const NAMES_AT_A_TIME = 100;

export type DeskOrder = Omit<Order, 'delivery'>;

/** In these states an order counts as a sale. */
const SALE_STATES: readonly OrderStatus[] = ['paid', 'shipped', 'delivered'];
/** In these states the seller still has something to do. */
const OPEN_STATES: readonly OrderStatus[] = ['placed', 'accepted', 'paid'];

export const isSale = ({ status }: Pick<Order, 'status'>): boolean => SALE_STATES.includes(status);
export const isOpen = ({ status }: Pick<Order, 'status'>): boolean => OPEN_STATES.includes(status);

const COLUMNS = columnsOf<'orders', DeskOrder>(ORDER_FIELDS);

const ordersOf = (seller: string) => supabase.from('orders').select(COLUMNS).eq('seller', seller);
const newest = async (orders: ReturnType<typeof ordersOf>, count: number): Promise<DeskOrder[]> => {
  const { data } = await orders
    .order('created_at', { ascending: false })
    .range(0, count - 1)
    .overrideTypes<DeskOrder[], { merge: false }>()
    .throwOnError();
  return data;
};

export const recentOrders = (seller: string, count: number): Promise<DeskOrder[]> => newest(ordersOf(seller), count);

/** A change is dated when it begins, but others see it only once it is complete. */
const LONGEST_CHANGE_MS = 60_000;

/** The orders as last loaded. Later requests ask only for those that have changed since. */
let known: { seller: string; orders: readonly DeskOrder[] } | undefined;
let lastLoad: Promise<unknown> = Promise.resolve();
onActiveUid(() => {
  known = undefined;
});

/** The newest orders, latest first. Orders that have not changed stay the same objects, and so does the whole list. */
export function deskOrders(seller: string): Promise<readonly DeskOrder[]> {
  // Loads run one after another, because each asks only for what the one before lacks.
  const load = lastLoad.then(() => loadNews(seller));
  lastLoad = load.catch(() => {});
  return load;
}

async function loadNews(seller: string): Promise<readonly DeskOrder[]> {
  const before = known?.seller === seller ? known.orders : [];
  const latest = before
    .map(({ updated_at }) => updated_at)
    .sort()
    .at(-1);
  const since = latest && new Date(toMs(latest) - LONGEST_CHANGE_MS).toISOString();
  let news = await newest(since ? ordersOf(seller).gte('updated_at', since) : ordersOf(seller), DESK_ORDER_LIMIT);
  // So many have changed that this response may lack some of them.
  if (since && news.length === DESK_ORDER_LIMIT) news = await newest(ordersOf(seller), DESK_ORDER_LIMIT);
  const orders = withNews(before, news);
  known = { seller, orders };
  return orders;
}

export function withNews(before: readonly DeskOrder[], news: readonly DeskOrder[]): readonly DeskOrder[] {
  const all = new Map(before.map((order) => [order.id, order]));
  const changed = news.filter(({ id, updated_at }) => updated_at > (all.get(id)?.updated_at ?? ''));
  if (!changed.length) return before;
  for (const order of changed) all.set(order.id, order);
  return [...all.values()]
    .sort((a, b) => (a.created_at === b.created_at ? 0 : a.created_at < b.created_at ? 1 : -1))
    .slice(0, DESK_ORDER_LIMIT);
}

export async function countOpen(seller: string): Promise<number> {
  const { count } = await supabase
    .from('orders')
    .select('id', { head: true, count: 'exact' })
    .eq('seller', seller)
    .in('status', OPEN_STATES)
    .throwOnError();
  return count ?? 0;
}

interface BuyerName {
  id: string;
  name: string;
  phone: string;
}
export type BuyerNames = ReadonlyMap<string, BuyerName>;

/** Omits people whose profile the seller may not read. */
export async function buyerNames(ids: readonly (string | null)[]): Promise<BuyerNames> {
  const names = new Map<string, BuyerName>();
  const asked = [...new Set(ids)].filter((id) => id !== null);
  for (let from = 0; from < asked.length; from += NAMES_AT_A_TIME) {
    const { data } = await supabase
      .from('profiles')
      .select('id, phone, name')
      .in('id', asked.slice(from, from + NAMES_AT_A_TIME));
    for (const { id, name, phone } of data ?? []) names.set(id, { id, name: name ?? '', phone: phone ?? '' });
  }
  return names;
}

export interface DeskCustomer extends BuyerName {
  /** Number of orders, in any state. */
  orders: number;
  /** Total of the orders that count as sales. */
  spent: number;
  /** Time of the latest order. */
  last: IsoTime;
}

/** Sorted by latest order. All customers whose accounts were deleted count as one. */
export function customersOf(orders: readonly DeskOrder[], names: BuyerNames): DeskCustomer[] {
  const customers = new Map<string, DeskCustomer>();
  for (const order of orders) {
    const id = order.buyer ?? '';
    let customer = customers.get(id);
    if (!customer) {
      const { name = '', phone = '' } = names.get(id) ?? {};
      customer = { id, name, phone, orders: 0, spent: 0, last: order.created_at };
      customers.set(id, customer);
    }
    customer.orders += 1;
    if (isSale(order)) customer.spent += order.total;
    if (order.created_at > customer.last) customer.last = order.created_at;
  }
  return [...customers.values()].sort((a, b) => (a.last === b.last ? 0 : a.last < b.last ? 1 : -1));
}

/** Short order number, as shown on the order and in its chat. */
export const orderNumber = (id: string): string => id.slice(0, 6).toUpperCase();

/** In Cameroon, English dates also start with the day and use the 24-hour clock. */
export const dateLocale = (locale: string): string => (locale === 'en' ? 'en-GB' : locale);
