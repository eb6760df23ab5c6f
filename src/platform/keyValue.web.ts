import { createTable } from './browserTable';
import type { KeyValue } from './types';

// Not localStorage: it stops at 5 MB and holds up the page while it writes.
const table = createTable<string>('values');

export const keyValue: KeyValue = {
  getItem: async (key) => (await table.get([key]))[0] ?? null,
  setItem: (key, value) => table.write([[key, value]]),
  removeItem: (key) => table.write([[key, undefined]]),
  getAllKeys: () => table.keys(),
  async multiGet(keys) {
    const values = await table.get(keys);
    return keys.map((key, i) => [key, values[i] ?? null]);
  },
  multiRemove: (keys) => table.write(keys.map((key) => [key, undefined])),
};
