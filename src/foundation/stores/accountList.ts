import { type ACCOUNT_PREFS, onActiveUid, onOtherTabs } from './account';
import { onPrefsRestored, readPref, writePref } from './prefs';
import { createStore, type Store } from './store';

/**
 * A list that is stored on this device, separately for each account. Stored items that fail `isItem` are left out.
 * `complete` is applied to what was read, for example to add an item that always exists.
 */
export function createAccountList<T>(
  name: (typeof ACCOUNT_PREFS)[number],
  isItem: (item: unknown) => item is T,
  complete: (items: readonly T[]) => readonly T[] = (items) => items,
): Store<readonly T[]> {
  const stored = () => complete(readList(name).filter(isItem));
  const list = createStore(stored());
  const readAgain = () => list.set(stored());
  onActiveUid(readAgain);
  onPrefsRestored.add(name, readAgain);
  onOtherTabs(name, readAgain);
  return {
    ...list,
    set(next) {
      const items = typeof next === 'function' ? next(list.get()) : next;
      writePref(name, JSON.stringify(items));
      list.set(items);
    },
  };
}

/** Empty if the preference holds no list. */
export const readList = (name: string): unknown[] => parseList(readPref(name, '[]'));

export function parseList(text: unknown): unknown[] {
  try {
    const list: unknown = JSON.parse(String(text));
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}
