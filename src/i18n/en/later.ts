/*
 * Merges the English texts that startup can do without into one object, which `index.ts` requires
 * lazily.
 */
import { joined } from '../joined';
import { account } from './account';
import { admin } from './admin';
import { assistant } from './assistant';
import { calls } from './calls';
import { chat } from './chat';
import { groups } from './groups';
import { media } from './media';
import { people } from './people';
import { settings } from './settings';
import { shops } from './shops';
import { status } from './status';
import { stickers } from './stickers';
import { tontines } from './tontines';
import { wallet } from './wallet';

/**
 * A part left out of this call is also missing from `Dictionary`, because that type is derived
 * from the joined object.
 */
export const later = joined(
  account,
  media,
  chat,
  people,
  groups,
  status,
  calls,
  wallet,
  tontines,
  shops,
  stickers,
  assistant,
  settings,
  admin,
);
