import { openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite';
import type { KeyValue } from './types';

/** SQLite, because the usual key-value store is limited to 6 MB in total and 2 MB per value. */
let opened: Promise<SQLiteDatabase> | undefined;

function database(): Promise<SQLiteDatabase> {
  opened ??= openDatabaseAsync('values.db')
    .then(async (db) => {
      await db.execAsync(
        'PRAGMA journal_mode = WAL; CREATE TABLE IF NOT EXISTS item (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL);',
      );
      return db;
    })
    .catch((error) => {
      opened = undefined;
      throw error;
    });
  return opened;
}

export const keyValue: KeyValue = {
  async getItem(key) {
    const row = await (await database()).getFirstAsync<{ value: string }>('SELECT value FROM item WHERE key = ?', key);
    return row?.value ?? null;
  },
  async setItem(key, value) {
    await (await database()).runAsync('INSERT OR REPLACE INTO item (key, value) VALUES (?, ?)', key, value);
  },
  async removeItem(key) {
    await (await database()).runAsync('DELETE FROM item WHERE key = ?', key);
  },
  async getAllKeys() {
    const rows = await (await database()).getAllAsync<{ key: string }>('SELECT key FROM item');
    return rows.map((row) => row.key);
  },
  async multiGet(keys) {
    const rows = await (await database()).getAllAsync<{ key: string; value: string }>(
      'SELECT key, value FROM item WHERE key IN (SELECT value FROM json_each(?))',
      JSON.stringify(keys),
    );
    const values = new Map(rows.map((row) => [row.key, row.value]));
    return keys.map((key) => [key, values.get(key) ?? null]);
  },
  async multiRemove(keys) {
    await (await database()).runAsync(
      'DELETE FROM item WHERE key IN (SELECT value FROM json_each(?))',
      JSON.stringify(keys),
    );
  },
};
