/** One line with the essentials of a product: "Toyota Corolla · 2018 · 85000 km". */
import { attrFieldsFor, attrText } from './attributes';
import type { Category } from './categories';

/** `text` returns the readable value of a field, `stored` the stored one. Both return "" for a missing value. */
type Part = (text: (key: string) => string, stored: (key: string) => string) => string;

const part =
  (key: string, before = '', after = ''): Part =>
  (text) =>
    text(key) && before + text(key) + after;
const pair =
  (first: string, second: string, between = ' '): Part =>
  (text) =>
    [text(first), text(second)].filter(Boolean).join(between);
/** `only` shows a field for a single notable value, and `unless` for all values but the usual one. */
const only =
  (key: string, value: string, before = ''): Part =>
  (text, stored) =>
    stored(key) === value ? before + text(key) : '';
const unless =
  (key: string, value: string, before = ''): Part =>
  (text, stored) =>
    stored(key) && stored(key) !== value ? before + text(key) : '';

const PARTS: Partial<Record<Category, readonly Part[]>> = {
  wigs: [part('length', '', '"'), part('texture'), part('hair')],
  realestate: [part('listing'), part('ptype'), part('beds', '🛏 '), part('area', '', ' m²')],
  cars: [part('listing'), pair('make', 'model'), part('year'), part('mileage', '', ' km'), part('gearbox')],
  food: [part('spicy', '🌶 '), part('diet'), part('prep', '⏱ ', ' min')],
  hotel: [part('rtype'), part('guests', '👤 '), only('breakfast', 'bf_yes')],
  fashion: [part('gender'), part('brand'), part('material'), only('condition', 'used')],
  health: [only('rx', 'rx_yes', '℞ '), part('htype'), part('strength')],
  school: [part('level'), part('format'), part('length')],
  events: [part('etype'), part('date', '📅 '), part('time'), part('venue', '📍 ')],
  transport: [pair('from', 'to', ' → '), part('ttype'), part('duration', '⏱ ')],
  electronics: [pair('brand', 'model'), part('storage'), unless('condition', 'new'), unless('warranty', 'w0', '🛡 ')],
  grocery: [part('gtype'), part('origin', '📍 '), unless('avail', 'instock'), part('minq', 'min ')],
  autoparts: [pair('make', 'model'), part('years'), part('quality')],
  building: [part('btype'), part('spec'), part('brand')],
  tailor: [part('tkind'), part('for'), part('fabric'), part('lead', '⏱ ')],
  furniture: [part('ftype'), part('size'), only('avail', 'madeorder'), only('condition', 'used')],
  trades: [part('trade'), part('avail'), part('area', '📍 ')],
  eventsvc: [part('svc'), part('forevent'), part('guests', '👥 ')],
  travel: [part('tkind'), part('dest', '📍 '), part('dates', '📅 ')],
  print: [part('ptype'), part('spec'), part('brand')],
  hire: [part('htype'), part('qty'), part('delivery')],
  fitness: [part('fkind'), part('for'), part('level')],
  pets: [part('petkind'), part('animal'), part('size')],
  nightlife: [part('dtype'), part('size'), part('serve')],
  kids: [part('ktype'), part('agegroup'), part('brand')],
  crafts: [part('ctype'), part('made'), part('maker')],
  laundry: [part('ltype'), part('turn', '⏱ '), part('pickup')],
};

/** Empty for categories without a summary. */
export function attrSummary(
  category: string,
  values: Readonly<Record<string, string>> | null | undefined,
  lang: string,
): string {
  const fields = attrFieldsFor(category);
  const stored = (key: string) => values?.[key] ?? '';
  const text = (key: string) =>
    attrText(
      fields.find((field) => field.key === key),
      stored(key),
      lang,
    );
  return (PARTS[category as Category] ?? [])
    .map((made) => made(text, stored))
    .filter(Boolean)
    .join(' · ');
}
