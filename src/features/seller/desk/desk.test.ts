import type { Product } from '@/features/shop';
import { csvText } from './csvText';
import { customersOf, type DeskOrder, withNews } from './orderQueries';
import { changeOf, factorOf, parsePrice, repriced, withoutSaved, withoutStored } from './productEdits';
import { summarize } from './sales';

const order = (values: Partial<DeskOrder>) =>
  ({ items: [], status: 'delivered', total: 0, ...values }) as unknown as DeskOrder;

test('Typed prices are parsed, and percentages change them by whole francs', () => {
  const typed = ['1 500', '1,500', '1.500', '12.50', '', '10000000', '10000001', '12a'];
  expect(typed.map(parsePrice)).toEqual([1500, 1500, 1500, 1250, null, 10_000_000, undefined, undefined]);
  const changes: [string, string][] = [
    ['250', '10'],
    ['999', '-5'],
    ['15', '-10'],
    ['2500', '-90'],
    ['10000000', '10'],
    ['', '10'],
    ['1000', '7,5'],
    ['١٠٠٠', '٧٫٥'],
  ];
  expect(changes.map(([price, percent]) => repriced(price, factorOf(percent)!))).toEqual([
    '275',
    '949',
    '14',
    '250',
    '10000000',
    '',
    '1075',
    '1075',
  ]);
  expect(['0', '-91', '501', 'ten', ' '].map(factorOf)).toEqual(Array(5).fill(undefined));
});

test('A row counts as changed only if it differs from the stored product, and invalid values are marked', () => {
  const product = { id: 'p', name: 'Scarf', price: 500, hidden: false } as Product;
  const change = (pending: Parameters<typeof changeOf>[1]) => changeOf(product, pending);
  expect(change({ name: ' Scarf ', price: '5 00', hidden: false })).toBeUndefined();
  expect(change({ name: 'Shawl', price: '' })).toMatchObject({ edit: { id: 'p', name: 'Shawl', price: null } });
  expect(change({ name: 'x'.repeat(81) })).toMatchObject({ badName: true, badPrice: false });
  expect(change({ price: '10000001' })).toMatchObject({ badName: false, badPrice: true });
});

test('Values that were typed back to the stored ones are no longer pending', () => {
  const product = { id: 'p', name: 'Scarf', price: 500, hidden: false } as Product;
  const left = (pending: Parameters<typeof withoutStored>[0]) => withoutStored(pending, product);
  expect(left({ name: 'Scarf', price: '500', hidden: false })).toEqual({});
  // A space at the end may be the start of the next word.
  expect(left({ name: 'Scarf ', price: '' })).toEqual({ name: 'Scarf ', price: '' });
});

test('After a save, values typed in the meantime and failed changes stay pending', () => {
  const sent = { a: { name: 'A' }, b: { price: '5', hidden: true }, c: { price: '7' } };
  const now = { ...sent, b: { price: '55', hidden: true }, d: { hidden: true } };
  expect(withoutSaved(now, sent, ['c'])).toEqual({ b: { price: '55' }, c: { price: '7' }, d: { hidden: true } });
});

test('News replace orders that have changed and add new ones, but never bring back an older state', () => {
  const at = (minute: number) => `2026-03-01T10:0${minute}:00+00:00`;
  const state = (id: string, placed: number, changed: number) =>
    order({ id, created_at: at(placed), updated_at: at(changed) });
  const before = [state('b', 2, 5), state('a', 1, 1)];
  expect(withNews(before, [state('b', 2, 4), state('a', 1, 1)])).toBe(before);
  const now = withNews(before, [state('c', 3, 3), state('a', 1, 6)]);
  expect(now.map(({ id, updated_at }) => [id, updated_at])).toEqual([
    ['c', at(3)],
    ['b', at(5)],
    ['a', at(6)],
  ]);
  expect(now[1]).toBe(before[0]);
});

test('Customers are sorted by their latest order, and only paid orders count as spent', () => {
  const orders = [
    order({ buyer: 'a', status: 'placed', total: 500, created_at: '2026-03-01T10:00:00Z' }),
    order({ buyer: 'b', status: 'paid', total: 900, created_at: '2026-03-04T10:00:00Z' }),
    order({ buyer: 'a', status: 'delivered', total: 300, created_at: '2026-03-05T10:00:00Z' }),
    order({ buyer: 'a', status: 'cancelled', total: 200, created_at: '2026-03-02T10:00:00Z' }),
  ];
  const names = new Map([['a', { id: 'a', name: 'Awa', phone: '+237650000001' }]]);
  expect(customersOf(orders, names)).toEqual([
    { id: 'a', name: 'Awa', phone: '+237650000001', orders: 3, spent: 300, last: '2026-03-05T10:00:00Z' },
    { id: 'b', name: '', phone: '', orders: 1, spent: 900, last: '2026-03-04T10:00:00Z' },
  ]);
});

test('Sales are summed by calendar day', () => {
  const at = (day: number, hour: number) => new Date(2026, 2, day, hour).toISOString();
  const line = (product: string | undefined, name: string, qty: number, price: number) => ({
    product,
    name,
    qty,
    price,
  });
  const orders = [
    order({ created_at: at(6, 1), total: 99 }),
    order({ created_at: at(5, 23), total: 900, items: [line('p', 'Shawl', 2, 400)] as DeskOrder['items'] }),
    order({
      created_at: at(3, 0),
      total: 900,
      items: [line('p', 'Scarf', 1, 400), line(undefined, 'Zip', 1, 500)] as DeskOrder['items'],
    }),
    order({ created_at: at(4, 12), total: 5000, status: 'accepted' }),
    order({ created_at: at(2, 23), total: 77 }),
    order({ created_at: 'never', total: 88 }),
  ];
  expect(summarize(orders, 3, new Date(2026, 2, 5, 9))).toEqual({
    series: [
      { day: '2026-03-03', sales: 900, orders: 1 },
      { day: '2026-03-04', sales: 0, orders: 0 },
      { day: '2026-03-05', sales: 900, orders: 1 },
    ],
    revenue: 1800,
    count: 2,
    average: 900,
    best: { day: '2026-03-03', sales: 900, orders: 1 },
    top: [
      { name: 'Shawl', qty: 3, amount: 1200 },
      { name: 'Zip', qty: 1, amount: 500 },
    ],
  });
  expect(summarize([], 7)).toMatchObject({ average: 0, top: [] });
});

test('A spreadsheet reads every cell correctly and runs no formula that a customer wrote', () => {
  const rows = [['Awa "Mama" N.', 'a;b', 1500, null, undefined, '=HYPERLINK("x")', '+237 650 00', '+1+cmd', '-5']];
  expect(csvText(rows, ';')).toBe(
    '\uFEFF"Awa ""Mama"" N.";"a;b";1500;;;"\'=HYPERLINK(""x"")";+237 650 00;\'+1+cmd;-5\r\n',
  );
});
