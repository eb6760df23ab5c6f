/** Browser only: named rows in IndexedDB, one database per table, so that a new table never needs an upgrade of others. */
interface Table<T> {
  keys(): Promise<string[]>;
  all(): Promise<Map<string, T>>;
  get(keys: readonly string[]): Promise<(T | undefined)[]>;
  /**
   * Undefined removes. All changes or none; under way when the call returns. In a page that is being closed the browser
   * still ends the first write, but not those that wait behind it.
   */
  write(changes: readonly (readonly [key: string, value: T | undefined])[]): Promise<void>;
  /** The row that is there, or else this one; two tabs get the same. */
  getOrAdd(key: string, value: T): Promise<T>;
}

type Work<R> = (rows: IDBObjectStore) => R;

/** Strict: a write ends only when it is on the disk; relaxed: when the system has it. */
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
        // Happens when the user clears the site's data; the next call opens a new one.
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
        // Another tab was first: that is no reason to end the transaction.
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

/** Where the browser keeps nothing (and in tests), the values live as long as the page. */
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
