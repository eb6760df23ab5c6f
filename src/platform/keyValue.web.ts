import { createTable } from './browserTable';
import type { KeyValue } from './types';

// Not localStorage: it stops at 5 MB and holds up the page while it writes.
const table = createTable<string>('values');

/**
 * Values that must outlast a page which ends in the next moment. The table drops the writes of such a page that wait behind
 * others or behind another tab; localStorage takes each at once. They lie there until the table has them or a newer one.
 */
const urgent = typeof indexedDB === 'undefined' ? undefined : localStorage;
const PREFIX = 'ruzuvavi.urgent.';
/** Counts the changes that this page made of such a key, so that the end of an older write does not remove a newer value. */
const latest = new Map<string, number>();

const urgentValue = (key: string) => urgent?.getItem(PREFIX + key);

async function write(changes: readonly (readonly [key: string, value: string | undefined])[]): Promise<void> {
  const before = changes.map(([key]) => latest.get(key));
  await table.write(changes);
  for (const [i, [key]] of changes.entries()) if (latest.get(key) === before[i]) urgent?.removeItem(PREFIX + key);
}

export const keyValue: KeyValue = {
  getItem: async (key) => urgentValue(key) ?? (await table.get([key]))[0] ?? null,
  setItem: (key, value) => write([[key, value]]),
  removeItem: (key) => write([[key, undefined]]),
  async getAllKeys() {
    const waiting = Object.keys(urgent ?? {}).filter((key) => key.startsWith(PREFIX));
    return [...new Set([...(await table.keys()), ...waiting.map((key) => key.slice(PREFIX.length))])];
  },
  async multiGet(keys) {
    const values = await table.get(keys);
    return keys.map((key, i) => [key, urgentValue(key) ?? values[i] ?? null]);
  },
  multiRemove: (keys) => write(keys.map((key) => [key, undefined])),
  setItemNow(key, value) {
    latest.set(key, (latest.get(key) ?? 0) + 1);
    try {
      urgent?.setItem(PREFIX + key, value);
    } catch {
      // It is full or forbidden. An older value must not be taken for this one.
      urgent?.removeItem(PREFIX + key);
    }
  },
};
