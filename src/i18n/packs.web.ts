/** A browser downloads only the language in use. */
import type { packs as onPhone } from './packs';

export const packs: typeof onPhone = {
  fr: () => import('./fr/pack'),
  ar: () => import('./ar/pack'),
  sw: () => import('./sw/pack'),
  tr: () => import('./tr/pack'),
};
