/** Sums up a shop's sales of the last days. */
import { type DeskOrder, isSale } from './orderQueries';

const MOST_PRODUCTS = 10;

interface Day {
  /** Date in the device's time zone, such as "2026-03-05". */
  day: string;
  sales: number;
  orders: number;
}

interface SoldProduct {
  name: string;
  qty: number;
  amount: number;
}

export interface SalesSummary {
  /** Oldest first, including days without sales. */
  series: Day[];
  revenue: number;
  count: number;
  average: number;
  best: Day;
  top: SoldProduct[];
}

export const dayKey = (date: Date): string =>
  [
    String(date.getFullYear()).padStart(4, '0'),
    String(date.getMonth() + 1).padStart(2, '0'),
    String(date.getDate()).padStart(2, '0'),
  ].join('-');

export function summarize(
  orders: readonly Pick<DeskOrder, 'status' | 'created_at' | 'total' | 'items'>[],
  days: number,
  now = new Date(),
): SalesSummary {
  // Steps through calendar dates, because a day can have 23 or 25 hours.
  const series = Array.from({ length: days }, (_, at): Day => {
    const date = new Date(now.getFullYear(), now.getMonth(), now.getDate() - (days - 1) + at);
    return { day: dayKey(date), sales: 0, orders: 0 };
  });
  const byDay = new Map(series.map((day) => [day.day, day]));
  const products = new Map<string, SoldProduct>();
  let [revenue, count] = [0, 0];
  for (const order of orders) {
    const placed = new Date(order.created_at);
    const day = isSale(order) && !Number.isNaN(placed.getTime()) && byDay.get(dayKey(placed));
    if (!day) continue;
    day.sales += order.total;
    day.orders += 1;
    revenue += order.total;
    count += 1;
    for (const { product, name, qty, price } of order.items ?? []) {
      const key = product ?? name;
      const sold = products.get(key) ?? { name, qty: 0, amount: 0 };
      sold.qty += qty;
      sold.amount += qty * price;
      products.set(key, sold);
    }
  }
  return {
    series,
    revenue,
    count,
    average: count ? revenue / count : 0,
    best: series.reduce((best, day) => (day.sales > best.sales ? day : best)),
    top: [...products.values()].sort((a, b) => b.amount - a.amount).slice(0, MOST_PRODUCTS),
  };
}
