/** Formats prices, places, durations and fees of shops. */
import { money } from '@/foundation/text/money';
import { percent } from '@/foundation/text/units';
import { smallText } from '@/i18n/smallText';
import type { Product } from './products';

export const PRICE_UNITS = ['night', 'week', 'month', 'year'] as const;
export type PriceUnit = (typeof PRICE_UNITS)[number];

/** Durations that a seller can choose for a service, in minutes. */
export const DURATIONS = [15, 30, 45, 60, 90, 120, 180, 240, 360];

export const unitWord = (unit: string, lang: string): string =>
  smallText(lang, `unit${unit.charAt(0).toUpperCase()}${unit.slice(1)}`, unit);

function unitOf({ price_unit, attrs }: Pick<Product, 'price_unit' | 'attrs'>, lang: string): string {
  if ((PRICE_UNITS as readonly unknown[]).includes(price_unit)) return unitWord(price_unit!, lang);
  const per = attrs?.per;
  // Turkish and some other languages have their own lower-case rules.
  return per ? smallText(lang, `c_${per}`, per.replace(/^per_/, '')).toLocaleLowerCase(lang) : '';
}

/** Empty without a price. */
export function priceLabel(
  product: Pick<Product, 'price'> & Partial<Pick<Product, 'price_unit' | 'attrs'>>,
  lang: string,
): string {
  if (product.price == null) return '';
  const unit = unitOf({ price_unit: null, attrs: {}, ...product }, lang);
  return money(product.price, lang) + (unit && ` / ${unit}`);
}

interface Place {
  quarter?: string | null;
  city?: string | null;
  address?: string | null;
}

export const placeLine = ({ quarter, city, address }: Place): string =>
  [quarter, city].filter(Boolean).join(', ') || address || '';

export function minutesLabel(minutes: number): string {
  if (minutes < 60) return `${minutes} min`;
  const rest = minutes % 60;
  return `${Math.floor(minutes / 60)} h${rest ? ` ${String(rest).padStart(2, '0')}` : ''}`;
}

/** Formats a fee given in basis points. */
export const bpsLabel = (bps: number, lang: string): string => percent(Math.round(bps) / 100, lang);
