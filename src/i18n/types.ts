/** Types of the texts outside the main dictionaries. */
import type { catalogueTexts } from './screenTables/catalogue';
import type { deskTexts } from './screenTables/desk';
import type { ordersTexts } from './screenTables/orders';
import type { productTexts } from './screenTables/product';
import type { productsTexts } from './screenTables/products';
import type { salesTexts } from './screenTables/sales';
import type { SMALL } from './smallTable';

/** A small text: English, then French. */
export type SmallTexts = Record<string, [en: string, fr: string]>;
export type SmallKey = keyof typeof SMALL;

/** The texts of one screen. Each other language has them in the section of the same name in its tree. */
export interface ScreenTable<Texts> {
  en: Texts;
  fr: Texts;
}

export interface FaqItem {
  q: string;
  a: string;
}

/** A screen's texts as stored in a tree: formatters are texts in which "{0}" stands for the argument. */
type InTree<Table extends ScreenTable<object>> = {
  [Key in keyof Table['en']]: Table['en'][Key] extends (...values: never[]) => string ? string : Table['en'][Key];
};

/** The texts of a language other than English and French, besides its main dictionary. Missing ones show in English. */
export interface Tree {
  desk: InTree<typeof deskTexts>;
  orders: InTree<typeof ordersTexts>;
  products: InTree<typeof productsTexts>;
  sales: InTree<typeof salesTexts>;
  product: InTree<typeof productTexts>;
  catalogue: InTree<typeof catalogueTexts>;
  small: Partial<Record<SmallKey, string>>;
  /** "q0", "a0", "q1" …, in the order of the English questions. */
  faq: Record<string, string>;
}
