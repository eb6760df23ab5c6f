/** The browser's secure items take any length, so only a text that is the marker itself still needs another place. */
import { secureItems } from '@/platform/secureItems';
import type { LongValues } from './longValues';

const itemName = (name: string) => `ruzuvavi.long.${name}`;

export const longValues: LongValues = {
  above: Number.POSITIVE_INFINITY,
  read: (name) => secureItems.get(itemName(name)),
  write: (name, value) => secureItems.set(itemName(name), value),
  remove(name) {
    if (secureItems.get(itemName(name)) !== null) secureItems.remove(itemName(name));
  },
};
