/**
 * The browser's secure items have no length limit. Only a text that equals the marker for long values is stored here.
 */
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
