/**
 * Browser only: a key-value table in IndexedDB. Each table has its own database, so a new one never upgrades others.
 */
interface Table<T> {
  keys(): Promise<string[]>;
  all(): Promise<Map<string, T>>;
  get(keys: readonly string[]): Promise<(T | undefined)[]>;
  /**
   * `undefined` removes a row. The write applies all changes or none, and starts before the call returns: when a page
   * closes, the browser completes its first write but drops the queued ones.
   */
  write(changes: readonly (readonly [key: string, value: T | undefined])[]): Promise<void>;
  /** Gives the existing row or else adds this one. When two tabs race, both get the same value. */
  getOrAdd(key: string, value: T): Promise<T>;
}

type Work<R> = (rows: IDBObjectStore) => R;

/** `strict` resolves once the data is on disk, `relaxed` once the operating system has it. */
export function createTable<T>(name: string, durability: 'strict' | 'relaxed' = 'relaxed'): Table<T> {
  return typeof indexedDB === 'undefined' ? memoryTable() : indexedTable(name, durability);
}

function indexedTable<T>(name: string, durability: 'strict' | 'relaxed'): Table<T> {
  let opened: IDBDatabase | undefined;
  let opening: Promise<IDBDatabase> | undefined;

  function open(): Promise<IDBDatabase> {
    opening ??= new Promise((resolve, reject) => {
      const request = indexedDB.open(`ruzuvavi.${name}`, 1);
      request.onupgradeneeded = () => request.result.createObjectStore('rows');
      request.onsuccess = () => {
        const database = request.result;
        const forget = () => {
          database.close();
          opened = opening = undefined;
        };
        // Fires when the user clears the site's data. The next call opens a new database.
        database.onclose = forget;
        database.onversionchange = forget;
        opened = database;
        resolve(database);
      };
      request.onerror = () => {
        opening = undefined;
        reject(request.error);
      };
    });
    return opening;
  }

  function transact<R>(database: IDBDatabase, mode: IDBTransactionMode, work: Work<R>): Promise<R> {
    return new Promise((resolve, reject) => {
      const transaction = database.transaction('rows', mode, { durability });
      const result = work(transaction.objectStore('rows'));
      transaction.oncomplete = () => resolve(result);
      transaction.onabort = () => reject(transaction.error ?? new Error('The browser ended a storage transaction'));
    });
  }

  const run = <R>(mode: IDBTransactionMode, work: Work<R>): Promise<R> =>
    opened ? transact(opened, mode, work) : open().then((database) => transact(database, mode, work));

  return {
    keys: async () => (await run('readonly', (rows) => rows.getAllKeys())).result as string[],
    async all() {
      const [keys, values] = await run('readonly', (rows) => [rows.getAllKeys(), rows.getAll()] as const);
      return new Map(keys.result.map((key, i) => [key as string, values.result[i]]));
    },
    get: async (keys) =>
      (await run('readonly', (rows) => keys.map((key) => rows.get(key)))).map((request) => request.result),
    write: (changes) =>
      run('readwrite', (rows) => {
        for (const [key, value] of changes) value === undefined ? rows.delete(key) : rows.put(value, key);
        rows.transaction.commit();
      }),
    async getOrAdd(key, value) {
      const request = await run('readwrite', (rows) => {
        const adding = rows.add(value, key);
        // Another tab added the row first. Unhandled, this error would abort the transaction.
        adding.onerror = (event) => {
          event.preventDefault();
          event.stopPropagation();
        };
        return rows.get(key);
      });
      return request.result;
    },
  };
}

/** For tests and browsers without storage: rows live as long as the page. */
function memoryTable<T>(): Table<T> {
  const rows = new Map<string, T>();
  return {
    keys: async () => [...rows.keys()],
    all: async () => new Map(rows),
    get: async (keys) => keys.map((key) => rows.get(key)),
    async write(changes) {
      for (const [key, value] of changes) value === undefined ? rows.delete(key) : rows.set(key, value);
    },
    async getOrAdd(key, value) {
      if (!rows.has(key)) rows.set(key, value);
      return rows.get(key)!;
    },
  };
}
