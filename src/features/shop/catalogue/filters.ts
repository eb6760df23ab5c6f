/** Filter chips of a shop, built from the values that its products actually have. */
import { labelled } from '@/i18n/labelled';
import { catalogueTexts } from '@/i18n/screenTables/catalogue';
import { localDict } from '@/i18n/smallText';
import { attrFieldsFor, attrText, FILTER_KEYS } from '../attributes';
import type { Category } from '../categories';
import type { Product } from '../products';

export interface FilterRow {
  key: string;
  /** Label of the chip that removes the filter. */
  all: string;
  options: { value: string; label: string }[];
}

/** The chosen value of each row, by the row's key. */
export type Filters = Readonly<Record<string, string>>;

const BANDS = [
  { name: '≤14', longest: 14 },
  { name: '16–20', longest: 20 },
  { name: '22–26', longest: 26 },
  { name: '28+', longest: Number.POSITIVE_INFINITY },
];

/** Sellers type the length of a wig as free text, in inches. */
function lengthBand({ attrs }: Product): string {
  const inches = Number.parseInt(attrs.length ?? '', 10);
  return inches > 0 ? BANDS.find(({ longest }) => inches <= longest)!.name : '';
}

const WIG_LENGTH = 'length';
const filterValue = (product: Product, key: string, category: string): string =>
  category === 'wigs' && key === WIG_LENGTH ? lengthBand(product) : (product.attrs[key] ?? '');

const keysOf = (category: string): readonly string[] =>
  category === 'wigs' ? ['texture', WIG_LENGTH] : (FILTER_KEYS[category as Category] ?? []);

/** One row for each attribute that has at least two different values. */
export function filterRows(products: readonly Product[], category: string, lang: string): FilterRow[] {
  const c = localDict('catalogue', catalogueTexts, lang);
  return keysOf(category).flatMap((key) => {
    let values = [...new Set(products.map((product) => filterValue(product, key, category)))].filter(Boolean);
    if (values.length < 2) return [];
    if (category === 'wigs' && key === WIG_LENGTH) {
      values = BANDS.map(({ name }) => name).filter((name) => values.includes(name));
      return [
        { key, all: labelled(c.lengths, c.all, lang), options: values.map((value) => ({ value, label: `${value}"` })) },
      ];
    }
    const field = attrFieldsFor(category).find((one) => one.key === key);
    return [{ key, all: c.all, options: values.map((value) => ({ value, label: attrText(field, value, lang) })) }];
  });
}

/** Ignores a filter whose chip has disappeared, because the user could not remove it. */
export function filtered(
  products: readonly Product[],
  category: string,
  rows: readonly FilterRow[],
  filters: Filters,
): readonly Product[] {
  const inForce = rows.filter(({ key, options }) => options.some(({ value }) => value === filters[key]));
  if (!inForce.length) return products;
  return products.filter((product) => inForce.every(({ key }) => filterValue(product, key, category) === filters[key]));
}
