/**
 * Finds the texts outside the main dictionaries: the small texts, the tables of single screens, and the help answers.
 * The tables contain English and French, and each other language has a tree.
 */
import { frenchTexts, withFrenchSpaces } from './frenchSpaces';
import { SMALL } from './smallTable';
import type { ScreenTable, SmallKey, SmallTexts, Tree } from './types';

const trees = new Map<string, Partial<Tree>>();
const screenTables = new Map<string, object>();

const NO_TREE: Partial<Tree> = {};
const treeFor = (lang: string): Partial<Tree> => trees.get(lang) ?? NO_TREE;

/** Called when a language is loaded. */
export const setTree = (lang: string, tree: Partial<Tree>): void => void trees.set(lang, tree);

/** A section of a language's tree. Empty if there is none, and always for English and French. */
export function extraTexts<Section extends keyof Tree>(lang: string, section: Section): Partial<Tree[Section]> {
  return treeFor(lang)[section] ?? {};
}

/**
 * A small text. The caller fills in placeholders such as "{name}". A key built from data (a category, a unit) may be
 * missing from the table, so it needs a fallback.
 */
export function smallText(lang: string, key: SmallKey): string;
export function smallText(lang: string, key: string, fallback: string): string;
export function smallText(lang: string, key: string, fallback = ''): string {
  const texts = (SMALL as SmallTexts)[key];
  if (!texts) return fallback;
  const [en, fr] = texts;
  if (lang === 'en') return en;
  return lang === 'fr' ? withFrenchSpaces(fr) : (extraTexts(lang, 'small')[key as SmallKey] ?? en);
}

/** A screen's own texts in a language. Always gives the same object, so that hooks can depend on it. */
export function localDict<Texts extends object>(section: keyof Tree, table: ScreenTable<Texts>, lang: string): Texts {
  if (lang === 'en') return table.en;
  const known = screenTables.get(`${lang}|${section}`);
  if (known) return known as Texts;
  if (lang === 'fr') {
    const french = frenchTexts(table.fr);
    screenTables.set(`${lang}|${section}`, french);
    return french;
  }
  const translated: Record<string, unknown> | undefined = treeFor(lang)[section];
  if (!translated) return table.en;
  const texts = Object.entries(table.en).map(([key, english]) => {
    const text = translated[key] ?? english;
    return [key, typeof english === 'function' && typeof text === 'string' ? formatter(text) : text];
  });
  const built = Object.fromEntries(texts) as Texts;
  screenTables.set(`${lang}|${section}`, built);
  return built;
}

/** Trees contain no functions: "{0}" stands for the first argument. */
function formatter(text: string) {
  return (...values: unknown[]) => text.replace(/\{(\d)\}/g, (place, i) => (i in values ? String(values[i]) : place));
}
