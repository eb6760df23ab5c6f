import type { Areas } from './areas';
import type { Dictionary } from './en';

type Joined<Areas> = Areas extends readonly [infer First, ...infer Rest] ? First & Joined<Rest> : unknown;
type Table<Areas> = { [Key in keyof Joined<Areas>]: Joined<Areas>[Key] };

/**
 * Merges the texts of all areas into one table. Spreading thousands of keys would be 15 times slower, at every start.
 */
export function joined<Areas extends readonly object[]>(...areas: Areas) {
  return Object.assign(Object.create(null), ...areas) as Table<Areas>;
}

/**
 * Like `joined`, but loads the second table only when a text is missing in the first, because the first screens need
 * a small part of all texts. Until then, the table's keys can't be listed.
 */
export function joinedLazily<First extends object, Later extends object>(first: First, load: () => Later) {
  const complete = (): object => {
    const later = load();
    Object.setPrototypeOf(table, null);
    return Object.assign(table, later);
  };
  const table = Object.create(new Proxy({}, { get: (_, key) => Reflect.get(complete(), key) }));
  return Object.assign(table, first) as Table<[First, Later]>;
}

/**
 * All texts of a language other than English. Must stay in this file, which is part of the browser's first script,
 * because the language loads before the later scripts.
 */
export const dictionaryOf = (areas: Areas) => joined(...Object.values(areas)) as Dictionary;
