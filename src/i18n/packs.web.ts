/** A browser downloads only the language in use. */
import type { packs as onPhone } from './packs';

export const packs: typeof onPhone = {
  fr: () => import('./fr/pack'),
  sw: () => import('./sw/pack'),
};
