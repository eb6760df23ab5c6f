import type { Areas } from './areas';
import type { Dictionary } from './en';

type Joined<Areas> = Areas extends readonly [infer First, ...infer Rest] ? First & Joined<Rest> : unknown;
type Table<Areas> = { [Key in keyof Joined<Areas>]: Joined<Areas>[Key] };

/** The texts of all areas in one table. Spreading thousands of keys would take fifteen times as long, at every start. */
export function joined<Areas extends readonly object[]>(...areas: Areas) {
  return Object.assign(Object.create(null), ...areas) as Table<Areas>;
}

/**
 * The same for two tables, of which the second is only loaded when somebody looks for a text that the first lacks: the
 * first screens need a small part of all texts. Until then the table can't be listed.
 */
export function joinedWhenUsed<First extends object, Later extends object>(first: First, load: () => Later) {
  const complete = (): object => {
    const later = load();
    Object.setPrototypeOf(table, null);
    return Object.assign(table, later);
  };
  const table = Object.create(new Proxy({}, { get: (_, key) => Reflect.get(complete(), key) }));
  return Object.assign(table, first) as Table<[First, Later]>;
}

/**
 * All texts of a language other than English. It belongs in this file, which the browser's first script contains: the language
 * loads before the later scripts do.
 */
export const dictionaryOf = (areas: Areas) => joined(...Object.values(areas)) as Dictionary;
