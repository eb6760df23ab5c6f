/** A browser downloads only the language in use. */
import type { packs as onPhone } from './packs';

export const packs: typeof onPhone = {
  ar: () => import('./ar/pack'),
  es: () => import('./es/pack'),
  fr: () => import('./fr/pack'),
  pt: () => import('./pt/pack'),
  sw: () => import('./sw/pack'),
  tr: () => import('./tr/pack'),
};
