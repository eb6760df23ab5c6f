import { getItem, setItem } from 'expo-secure-store';
import type { SecureItems } from './types';

/**
 * The store takes only letters, digits, ".", "-" and "_". Everything else becomes "_" and its four-digit code, and "_"
 * itself is doubled, so that no two names meet.
 */
export const encodeName = (name: string) =>
  name.replace(/[^A-Za-z0-9.-]/g, (char) =>
    char === '_' ? '__' : `_${char.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );

// The library deletes only in the background, where a delete could overtake a later write of the same name. So a
// removed item is overwritten at once, which also takes the secret off the phone at once.
const REMOVED = '\u0000removed';

function set(name: string, value: string) {
  setItem(encodeName(name), value);
}

export const secureItems: SecureItems = {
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
      // What can't be read any more can still be overwritten.
    }
    set(name, REMOVED);
  },
  // The phone's writes are on the disk when the call returns.
  async keep(name, value) {
    set(name, value);
  },
};
