import { createTable } from './browserTable';
import type { KeyValue } from './types';

// IndexedDB, because localStorage is limited to 5 MB and blocks the page while it writes.
const table = createTable<string>('values');

/**
 * Values written just before the page may close. IndexedDB drops the queued writes of a closing page, while
 * localStorage writes at once. A value stays here until the table has stored it or a newer one.
 */
const urgent = typeof indexedDB === 'undefined' ? undefined : localStorage;
const PREFIX = 'ruzuvavi.urgent.';
/** Counts urgent writes per key, so that an older write to the table does not remove a newer urgent value. */
const urgentWriteCounts = new Map<string, number>();

const otherTabs = urgent && new BroadcastChannel('ruzuvavi.values');

const urgentValue = (key: string) => urgent?.getItem(PREFIX + key);

async function write(changes: readonly (readonly [key: string, value: string | undefined])[]): Promise<void> {
  const before = changes.map(([key]) => urgentWriteCounts.get(key));
  await table.write(changes);
  for (const [i, [key]] of changes.entries())
    if (urgentWriteCounts.get(key) === before[i]) urgent?.removeItem(PREFIX + key);
  otherTabs?.postMessage(changes.map(([key]) => key));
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
    urgentWriteCounts.set(key, (urgentWriteCounts.get(key) ?? 0) + 1);
    try {
      urgent?.setItem(PREFIX + key, value);
      return !!urgent;
    } catch {
      // The storage is full or forbidden. An older value left here would be read as the current one.
      urgent?.removeItem(PREFIX + key);
      return false;
    }
  },
  onOtherTabs: (listener) => otherTabs?.addEventListener('message', ({ data }) => listener(data)),
};
