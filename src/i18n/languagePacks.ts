/** The languages besides English. A phone has them all in its bundle and loads each one synchronously on first use. */
import type { Dictionary } from './en';
import type { Lang } from './languages';
import type { Tree } from './types';

export interface LanguagePack {
  dictionary: Dictionary;
  /** Missing for French, whose texts stand beside the English ones in the tables. */
  tree?: Partial<Tree>;
}

export const packs: Partial<Record<Lang, () => LanguagePack | Promise<LanguagePack>>> = {
  ar: () => require('./ar/pack'),
  de: () => require('./de/pack'),
  es: () => require('./es/pack'),
  fr: () => require('./fr/pack'),
  hi: () => require('./hi/pack'),
  id: () => require('./id/pack'),
  it: () => require('./it/pack'),
  ja: () => require('./ja/pack'),
  ko: () => require('./ko/pack'),
  nl: () => require('./nl/pack'),
  pl: () => require('./pl/pack'),
  pt: () => require('./pt/pack'),
  ru: () => require('./ru/pack'),
  sw: () => require('./sw/pack'),
  tr: () => require('./tr/pack'),
  uk: () => require('./uk/pack'),
  vi: () => require('./vi/pack'),
  zh: () => require('./zh/pack'),
};
