import { getItem, setItem } from 'expo-secure-store';
import type { SecureItems } from './types';

/**
 * The store allows only letters, digits, ".", "-" and "_" in names. Any other character becomes "_" and its
 * four-digit hex code, and "_" itself is doubled, so that no two names collide.
 */
export const encodeName = (name: string) =>
  name.replace(/[^A-Za-z0-9.-]/g, (char) =>
    char === '_' ? '__' : `_${char.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );

// The library deletes asynchronously, so a delete could overtake a later write of the same name. Overwriting a
// removed item avoids that and erases the secret at once.
const REMOVED = '\u0000removed';

function set(name: string, value: string) {
  setItem(encodeName(name), value);
}

export const secureItems: SecureItems = {
  isPrivate: true,
  async open() {},
  get(name) {
    const value = getItem(encodeName(name));
    return value === REMOVED ? null : value;
  },
  set,
  remove(name) {
    try {
      if (secureItems.get(name) === null) return;
    } catch {
      // Even an unreadable item can be overwritten.
    }
    set(name, REMOVED);
  },
  // The phone's writes are on disk when the call returns.
  async keep(name, value) {
    set(name, value);
  },
};
