/** The native side of the packages for files, the database and secrets, over a disk that outlives the app. */
import { bytesOf, host, stored } from './host';

const ROOT = 'file:///data/user/0/app.ruzuvavi';
/**
 * Files and folders are stored without a slash at the end, so a uri has to pass through here
 * before it is looked up.
 */
const withoutSlash = (uri: string) => uri.replace(/\/+$/, '');
const parentOf = (uri: string) => uri.slice(0, uri.lastIndexOf('/'));

type Values = Map<string, string>;

/**
 * Has no rows to return, but gives an empty list so that deletions fit the same signature as
 * queries. Unknown keys are ignored.
 */
function remove(values: Values, keys: readonly string[]): string[][] {
  for (const key of keys) values.delete(key);
  return [];
}

/** The SQL of the app's key-value store, by how it begins. Each statement returns rows. */
const STATEMENTS: Record<string, (values: Values, key: string, value: string) => string[][]> = {
  'SELECT value FROM item WHERE key = ?': (values, key) => (values.has(key) ? [[values.get(key)!]] : []),
  'SELECT key FROM item': (values) => [...values.keys()].map((key) => [key]),
  'SELECT key, value FROM item WHERE key IN': (values, keys) =>
    JSON.parse(keys).flatMap((key: string) => (values.has(key) ? [[key, values.get(key)!]] : [])),
  'INSERT OR REPLACE INTO item': (values, key, value) => {
    values.set(key, value);
    return [];
  },
  'DELETE FROM item WHERE key = ?': (values, key) => remove(values, [key]),
  'DELETE FROM item WHERE key IN': (values, keys) => remove(values, JSON.parse(keys)),
};

/**
 * The maps of the disk are taken once, at this call, and then changed in place. So `host.disk`
 * must be set before, and a later call with the same disk finds everything that was written.
 */
export function storageModules(SharedObject: new () => object): Record<string, object> {
  const { files, folders, values, secrets } = host.disk;

  class FileSystemDirectory extends SharedObject {
    uri: string;
    constructor(uri: string) {
      super();
      // A folder's uri ends with exactly one slash, however many it was given. `delete` relies on
      // that slash.
      this.uri = `${withoutSlash(uri)}/`;
    }
    validatePath() {}
    get exists() {
      return folders.has(withoutSlash(this.uri));
    }
    create() {
      // Adds the folder and its parents, up to and including ROOT. For ROOT/files/a these are
      // ROOT/files/a, ROOT/files and ROOT; the next parent no longer starts with ROOT, which ends
      // the loop. A uri outside ROOT adds nothing.
      for (let uri = withoutSlash(this.uri); uri.startsWith(ROOT); uri = parentOf(uri)) folders.add(uri);
    }
    delete() {
      // The added slash lets the folder match itself, and protects neighbours with a longer name:
      // deleting "a/" removes "a" and "a/b", but not "ab".
      for (const known of [files, folders])
        for (const uri of [...known.keys()]) if (`${uri}/`.startsWith(this.uri)) known.delete(uri);
    }
    listAsRecords() {
      // Gives a list of one or none, which `flatMap` joins. Only direct children count, because
      // the parent must be this very folder.
      const inside = (isDirectory: boolean) => (uri: string) =>
        parentOf(uri) === withoutSlash(this.uri) ? [{ uri, isDirectory }] : [];
      return [...[...files.keys()].flatMap(inside(false)), ...[...folders].flatMap(inside(true))];
    }
  }

  class FileSystemFile extends SharedObject {
    uri: string;
    constructor(uri: string) {
      super();
      this.uri = withoutSlash(uri);
    }
    validatePath() {}
    get exists() {
      return files.has(this.uri);
    }
    get size() {
      return files.get(this.uri)?.length ?? 0;
    }
    delete() {
      files.delete(this.uri);
    }
    write(content: string | Uint8Array, { append = false } = {}) {
      // Appending to a missing file starts with nothing, and without `append` the old content is
      // dropped.
      const before = append ? (files.get(this.uri) ?? []) : [];
      files.set(this.uri, host.Buffer.from([...before, ...stored(content)]));
    }
    bytesSync() {
      const found = files.get(this.uri);
      // Reading a missing file fails, while `size` gives 0 for it. `textSync`, `moveSync` and the
      // asynchronous variants all read through here, so they fail in the same way.
      if (!found) throw new Error(`${this.uri} does not exist`);
      return bytesOf(found);
    }
    textSync = () => stored(this.bytesSync()).toString();
    bytes = async () => this.bytesSync();
    text = async () => this.textSync();
    moveSync(target: FileSystemFile) {
      // Reading comes first, so a missing source throws before anything has changed. An existing
      // target is replaced, and afterwards this object stands for the file at its new place.
      files.set(target.uri, stored(this.bytesSync()));
      this.delete();
      this.uri = target.uri;
    }
    move = async (target: FileSystemFile) => this.moveSync(target);
    copy = async (target: FileSystemFile) => void files.set(target.uri, stored(this.bytesSync()));
  }

  class NativeDatabase extends SharedObject {
    async initAsync() {}
    async execAsync() {}
    async prepareAsync(statement: NativeStatement, sql: string) {
      statement.sql = sql;
    }
  }

  class NativeStatement extends SharedObject {
    sql = '';
    rows: string[][] = [];
    async runAsync(_database: NativeDatabase, params: Record<string, string>) {
      // No key of the table is the beginning of another one, so at most one matches and their
      // order doesn't matter. Keep it so when you add a statement.
      const [, run] = Object.entries(STATEMENTS).find(([start]) => this.sql.startsWith(start)) ?? [];
      if (!run) throw new Error(`The test's database does not know: ${this.sql}`);
      // Parameters count by position, not by name: first the key, then the value. For the
      // statements with IN the first one is a JSON list of keys.
      const [first = '', second = ''] = Object.values(params);
      this.rows = run(values, first, second);
      // The first row is handed over here and leaves `rows`, so the other methods give only what
      // follows. Of the rows a, b and c, `getAllAsync` still returns b and c.
      return { lastInsertRowId: 0, changes: 0, firstRowValues: this.rows.shift() ?? [] };
    }
    /**
     * Reads the names from the SQL itself: "SELECT key, value FROM item" gives key and value, and
     * a statement that isn't a SELECT gives none.
     */
    getColumnNamesAsync = async () => /^SELECT (.*?) FROM/.exec(this.sql)?.[1]?.split(', ') ?? [];
    getAllAsync = async () => this.rows;
    stepAsync = async () => this.rows.shift();
    async resetAsync() {}
    async finalizeAsync() {}
  }

  return {
    FileSystem: {
      FileSystemDirectory,
      FileSystemFile,
      documentDirectory: `${ROOT}/files/`,
      cacheDirectory: `${ROOT}/cache/`,
      availableDiskSpace: 1e9,
    },
    ExpoSQLite: { NativeDatabase, NativeStatement, defaultDatabaseDirectory: `${ROOT}/files/SQLite` },
    ExpoSecureStore: {
      getValueWithKeySync: (name: string) => secrets.get(name) ?? null,
      // The value comes before the name here, the other way round than in the map.
      setValueWithKeySync: (value: string, name: string) => void secrets.set(name, value),
    },
  };
}
