import en from '@/i18n/en';
import { smallText } from '@/i18n/smallText';
import { FIELDS } from './attributeFields';
import { attrSummary } from './attributeSummary';
import { attrFieldsFor, attrText, cleanAttrs, cleanOptions, parseValues } from './attributes';
import {
  type Cart,
  cartKey,
  cartLines,
  changeQty,
  countOf,
  goneLines,
  isComplete,
  lacksChoice,
  orderNote,
  totalOf,
} from './catalogue/cart';
import { filtered, filterRows } from './catalogue/filters';
import { menuRows } from './catalogue/menuRows';
import { categoryLabel } from './categories';
import { draftOf, formOf } from './editor/productForm';
import { bpsLabel, minutesLabel, placeLine, priceLabel } from './labels';
import { openState, openText } from './openingHours';
import { invoiceText } from './order/invoice';
import { type Order, orderedItems } from './order/orders';
import type { Product } from './products';

let ids = 0;
const product = (fields: Partial<Product>): Product => ({
  id: `p${ids++}`,
  owner: 'seller',
  name: 'Thing',
  price: 1000,
  description: '',
  photo_path: null,
  hidden: false,
  created_at: '',
  photos: [],
  price_unit: null,
  location: null,
  section: null,
  duration: null,
  options: [],
  attrs: {},
  sold_out: false,
  ...fields,
});

test('labels', () => {
  expect(priceLabel({ price: null, price_unit: 'night' }, 'en')).toBe('');
  expect(priceLabel({ price: 0 }, 'en')).toBe('0 FCFA');
  expect(priceLabel({ price: 15000, price_unit: 'night', attrs: { per: 'per_kg' } }, 'en')).toBe('15,000 FCFA / night');
  expect(priceLabel({ price: 500, attrs: { per: 'per_bag' } }, 'fr')).toBe('500 FCFA / sac');
  expect(priceLabel({ price: 500, attrs: { per: 'per_Ice' } }, 'tr')).toBe('500 FCFA / ıce');
  expect([45, 60, 65, 360].map(minutesLabel)).toEqual(['45 min', '1 h', '1 h 05', '6 h']);
  expect([250, 300, 125].map((bps) => bpsLabel(bps, 'en'))).toEqual(['2.5%', '3%', '1.25%']);
  expect(placeLine({ quarter: 'Akwa', city: 'Douala', address: 'Rue 1' })).toBe('Akwa, Douala');
  expect(placeLine({ address: 'Rue 1' })).toBe('Rue 1');
  expect(['grocery', 'church', 'new'].map((key) => categoryLabel(en, 'en', key))).toEqual([
    'Groceries & farm produce',
    'Church & association',
    'new',
  ]);
});

test('opening hours follow the local time of the shop', () => {
  const hours = { days: [1, 2, 3, 4, 5, 6], open: '08:00', close: '18:00', tz: 60 };
  const at = (time: string, config: object = hours) => {
    const state = openState(config, Date.parse(time));
    return (
      state &&
      openText(
        state,
        (key) => ({ hrOpen: 'open {t}', hrClosed: '{d} {t}', hrClosed0: 'never', hrToday: 'today' })[key],
        'en',
      )
    );
  };
  // 6 January 2024 is a Saturday; the shop is an hour ahead.
  expect(at('2024-01-06T16:59Z')).toBe('open 18:00');
  expect(at('2024-01-06T17:00Z')).toBe('Monday 08:00');
  expect(at('2024-01-08T06:59Z')).toBe('today 08:00');
  expect(at('2024-01-08T07:00Z')).toBe('open 18:00');
  expect(at('2024-01-07T23:30Z', { ...hours, open: '00:00' })).toBe('open 18:00');
  expect(at('2024-01-10T19:00Z', { ...hours, days: [3] })).toBe('Wednesday 08:00');
  expect(at('2024-07-08T06:30Z', { ...hours, zone: 'Europe/Paris' })).toBe('open 18:00');
  expect(at('2024-07-08T06:30Z', { ...hours, zone: 'Nowhere' })).toBe('today 08:00');
  expect(at('2024-01-08T07:00Z', { ...hours, days: ['1', 9] })).toBe('never');
  for (const wrong of [{ close: '08:00' }, { open: '8:00' }, { close: '24:00' }, { days: [] }, { days: undefined }])
    expect(at('2024-01-08T07:00Z', { ...hours, ...wrong })).toBeNull();
});

test('product details depend on the shop category', () => {
  expect(
    attrSummary(
      'cars',
      { listing: 'sale', make: 'Toyota', model: 'Corolla', year: '2018', mileage: '85000', gearbox: 'automatic' },
      'en',
    ),
  ).toBe('For sale · Toyota Corolla · 2018 · 85000 km · Automatic');
  expect(attrSummary('realestate', { listing: 'rent', ptype: 'apartment', beds: '2', area: '85' }, 'fr')).toBe(
    'À louer · Appartement · 🛏 2 · 85 m²',
  );
  expect(attrSummary('transport', { to: 'Yaoundé' }, 'en')).toBe('Yaoundé');
  expect(attrSummary('electronics', { condition: 'new', warranty: 'w12' }, 'en')).toBe('🛡 1 year');
  expect(attrSummary('hotel', { breakfast: 'bf_no' }, 'en')).toBe('');
  expect(attrSummary('cosmetics', { brand: 'X' }, 'en')).toBe('');

  const field = (key: string) => attrFieldsFor('wigs').find((one) => one.key === key);
  expect(attrText(field('lace'), '13x4', 'fr')).toBe('13x4');
  expect(attrText(field('density'), '130', 'sw')).toBe('130%');
  expect(attrText(field('texture'), 'own words', 'en')).toBe('own words');
  expect(cleanAttrs('cars', { make: ' Toyota ', year: '', colour: 'red', features: 'x'.repeat(450) })).toEqual({
    make: 'Toyota',
    features: 'x'.repeat(400),
  });
  expect(parseValues('S, M، L;M,,\nXL')).toEqual(['S', 'M', 'L', 'XL']);
  const group = (name: string, ...values: string[]) => ({ name, values });
  const [a, b, c] = [group('A', '1'), group('B', '1'), group('C', '1')];
  expect(cleanOptions([group(' ', '1'), group('X'), a, b, c, group('D', '1')])).toEqual([a, b, c]);
});

test('saving a product keeps only the fields of its shop category', () => {
  const old = product({
    price: 700,
    price_unit: 'night',
    attrs: { per: 'per_kg', gtype: 'produce' },
    section: 'Old',
    options: [{ name: 'Size', values: ['1', '2'] }],
    sold_out: true,
  });
  const keeps = (category: string) => {
    const { priceUnit, section, options, attrs, soldOut } = formOf(draftOf(old), category, old.id, old);
    return { priceUnit, section, options: options.length, attrs, soldOut };
  };
  expect(keeps('grocery')).toEqual({ priceUnit: null, section: '', options: 1, attrs: old.attrs, soldOut: true });
  expect(keeps('food')).toEqual({ priceUnit: 'night', section: 'Old', options: 1, attrs: {}, soldOut: true });
  expect(keeps('beauty')).toEqual({ priceUnit: null, section: 'Old', options: 0, attrs: {}, soldOut: false });
  expect(keeps('realestate').options).toBe(0);
  const priced = (price: string) => formOf({ ...draftOf(old), price }, 'shop', old.id, old).price;
  expect(['', '0', '99999999'].map(priced)).toEqual([null, 0, 10_000_000]);
});

test('a menu starts with its oldest section', () => {
  const dish = (name: string, section: string | null) => product({ name, section });
  const newestFirst = [dish('Juice', 'Drinks '), dish('Rice', 'Mains'), dish('Bread', null), dish('Beer', 'Drinks')];
  const names = (products: Product[]) =>
    menuRows(products, 'Other').map((row) => ('heading' in row ? `# ${row.heading}` : row.product.name));
  expect(names(newestFirst)).toEqual(['# Drinks', 'Beer', 'Juice', '# Mains', 'Rice', '# Other', 'Bread']);
  expect(names([dish('Bread', null)])).toEqual(['Bread']);
});

test('the details of a product never speak to the customer as to its seller', () => {
  const labels = Object.values(FIELDS).flatMap((fields) =>
    fields.map(({ lk, customerLk = lk }) => smallText('en', customerLk)),
  );
  expect(labels.filter((label) => /\byou\b/i.test(label) && label !== 'What you will learn')).toEqual([]);
});

test('filters offer only values that products have, and ignore a chosen value that has disappeared', () => {
  const wig = (length: string) => product({ attrs: { length, texture: 'curly' } });
  const wigs = [wig('14'), wig('15'), wig('30 in'), wig('long')];
  const rows = filterRows(wigs, 'wigs', 'en');
  expect(rows.map(({ options }) => options.map(({ label }) => label))).toEqual([['≤14"', '16–20"', '28+"']]);
  expect(filtered(wigs, 'wigs', rows, { length: '16–20' })).toEqual([wigs[1]]);
  expect(filtered(wigs, 'wigs', rows, { length: '22–26' })).toBe(wigs);
});

test('the cart', () => {
  const dress = product({
    name: 'Dress',
    price: 500,
    options: [
      { name: 'Size', values: ['M'] },
      { name: 'Size', values: ['Red', 'M'] },
    ],
  });
  const belt = product({ name: 'Belt', price: 100 });
  expect(isComplete(dress, ['M'])).toBe(false);
  let cart: Cart = new Map();
  const add = (key: string, by: number) => {
    cart = changeQty(cart, key, by);
  };
  add(cartKey(dress, ['M', 'Red']), 1);
  add(cartKey(dress, ['M', 'Red']), 1);
  add(cartKey(dress, ['M', 'M']), 1);
  add(cartKey(belt, []), 120);
  add('gone|', 3);
  const hat = product({ name: 'Hat', sold_out: true });
  add(cartKey(hat, []), 1);
  expect(goneLines(cart, [belt, dress, hat]).map(({ product }) => product.name)).toEqual(['Hat']);
  const changed = { ...dress, options: [dress.options[0]!, { name: 'Size', values: ['Red', 'Blue'] }] };
  const gone = goneLines(cart, [{ ...belt, options: dress.options }, changed, hat]);
  expect(gone.map((line) => [line.choices, lacksChoice(line)])).toEqual([
    ['M, M', false],
    ['', true],
    ['', false],
  ]);
  let lines = cartLines(cart, [belt, dress, hat]);
  expect(lines.map(({ choices, qty }) => [choices, qty])).toEqual([
    ['M, Red', 2],
    ['M, M', 1],
    ['', 99],
  ]);
  expect([countOf(lines), totalOf(lines)]).toEqual([102, 11_400]);
  const note = orderNote(lines, ' After 5 pm ');
  expect(note).toBe('Dress (M, Red) ×2; Dress (M, M) ×1 · After 5 pm');
  const items = lines.map(({ product: { id, name }, qty }) => ({ product: id, name, qty, price: 0 }));
  const chosen = (text: string) => orderedItems({ items, note: text }).map(({ title }) => title);
  expect(chosen(note)).toEqual(['Dress (M, Red)', 'Dress (M, M)', 'Belt']);
  expect(chosen('Dress (after 5 pm)')).toEqual(['Dress', 'Dress', 'Belt']);
  const similar = ['Dress', 'Dress (long)', 'Dress'].map((name) => ({ product: name, name, qty: 1, price: 0 }));
  expect(
    orderedItems({ items: similar, note: 'Dress (long) (M) ×1; Dress (L (40)) ×1' }).map(({ choices }) => choices),
  ).toEqual(['', 'M', 'L (40)']);
  add(cartKey(belt, []), -99);
  lines = cartLines(cart, [belt, dress]);
  expect(lines).toHaveLength(2);

  // The note must contain every chosen option as well as the customer's own text.
  const many = Array.from({ length: 20 }, () => ({
    ...lines[0]!,
    product: product({ name: 'A dress with a long name' }),
  }));
  expect(orderNote(many, '').length).toBeGreaterThan(300);
  expect(orderNote(many, 'x'.repeat(310))).toBe(`${orderNote(many, '')} · ${'x'.repeat(300)}`);
});

test('an invoice leaves out unknown names and says whether the order is paid or cancelled', () => {
  const order: Order = {
    id: '3f9a0c11-0000-4000-8000-000000000000',
    buyer: 'b',
    seller: 's',
    conversation_id: null,
    items: [{ product: 'p', name: 'Rice', qty: 2, price: 2500 }],
    total: 5000,
    note: 'No chilli',
    address: 'Rue 1',
    status: 'shipped',
    paid: true,
    created_at: '2024-03-05T10:00:00Z',
    updated_at: '',
    delivery: {},
  };
  expect(invoiceText(order, en, 'en', { seller: 'Kitchen', buyer: '' }).split('\n')).toEqual([
    '🧾 Invoice Order 3F9A0C',
    'Mar 5, 2024',
    '',
    'Seller: Kitchen',
    '',
    '2 × Rice — 5,000 FCFA',
    '',
    'Total: 5,000 FCFA · paid',
    '📍 Rue 1',
    '',
    en.invoiceNote,
  ]);
  const refunded = invoiceText({ ...order, status: 'cancelled' }, en, 'en', { seller: '', buyer: '' });
  expect(refunded).toContain('Total: 5,000 FCFA · Cancelled');
});
