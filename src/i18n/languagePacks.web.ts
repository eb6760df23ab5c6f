/** A browser downloads only the language in use. */
import { importAlone } from '@/platform/browserImports';
import type { packs as onPhone } from './languagePacks';

const imports: typeof onPhone = {
  ar: () => import('./ar/pack'),
  de: () => import('./de/pack'),
  es: () => import('./es/pack'),
  fr: () => import('./fr/pack'),
  hi: () => import('./hi/pack'),
  id: () => import('./id/pack'),
  it: () => import('./it/pack'),
  ja: () => import('./ja/pack'),
  ko: () => import('./ko/pack'),
  nl: () => import('./nl/pack'),
  pl: () => import('./pl/pack'),
  pt: () => import('./pt/pack'),
  ru: () => import('./ru/pack'),
  sw: () => import('./sw/pack'),
  tr: () => import('./tr/pack'),
  uk: () => import('./uk/pack'),
  vi: () => import('./vi/pack'),
  zh: () => import('./zh/pack'),
};

export const packs: typeof onPhone = Object.fromEntries(
  Object.entries(imports).map(([lang, load]) => [lang, () => importAlone(load)]),
);
