/** State of the product editor, and its conversion to the fields that are saved. */
import { attrFieldsFor, cleanAttrs, cleanOptions, parseValues } from '../attributes';
import { isFoodShop, isPropertyShop, isServiceShop } from '../categories';
import type { PriceUnit } from '../labels';
import { type Product, productPhotos } from '../products';
import type { PhotoSlot, ProductForm } from '../saveProduct';

export interface Draft {
  name: string;
  /** Digits only. Empty means no price. */
  price: string;
  description: string;
  hidden: boolean;
  slots: readonly PhotoSlot[];
  priceUnit: PriceUnit | null;
  place: string;
  section: string;
  duration: number | null;
  /** Option groups, each with its choices as one text. */
  groups: readonly { name: string; values: string }[];
  attrs: Readonly<Record<string, string>>;
  soldOut: boolean;
}

const HIGHEST_PRICE = 10_000_000;

export const draftOf = (product: Product | null): Draft => ({
  name: product?.name ?? '',
  price: product?.price == null ? '' : String(Math.round(product.price)),
  description: product?.description ?? '',
  hidden: !!product?.hidden,
  slots: product ? productPhotos(product).map((path) => ({ path })) : [],
  priceUnit: product?.price_unit ?? null,
  place: product?.location ?? '',
  section: product?.section ?? '',
  duration: product?.duration ?? null,
  groups: product?.options.map(({ name, values }) => ({ name, values: values.join(', ') })) ?? [],
  attrs: product?.attrs ?? {},
  soldOut: !!product?.sold_out,
});

/** Some categories have a "per" detail, such as per kilo or per hour. It replaces the price unit. */
export const hasPriceUnit = (category: string): boolean =>
  !isServiceShop(category) && !attrFieldsFor(category).some(({ key }) => key === 'per');

/** `category` decides which fields are kept, so it must be the shop's stored one. */
export function formOf(draft: Draft, category: string, id: string, old: Product | null): ProductForm {
  const isService = isServiceShop(category);
  const hasOptions = !isService && !isPropertyShop(category);
  return {
    id,
    old,
    name: draft.name,
    description: draft.description,
    hidden: draft.hidden,
    slots: draft.slots,
    price: draft.price ? Math.min(Number(draft.price), HIGHEST_PRICE) : null,
    priceUnit: hasPriceUnit(category) ? draft.priceUnit : null,
    location: isService ? '' : draft.place,
    section: isService || isFoodShop(category) ? draft.section : '',
    duration: isService ? draft.duration : null,
    options: hasOptions
      ? cleanOptions(draft.groups.map(({ name, values }) => ({ name, values: parseValues(values) })))
      : [],
    attrs: isService ? {} : cleanAttrs(category, draft.attrs),
    soldOut: !isService && draft.soldOut,
  };
}
