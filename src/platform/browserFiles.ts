/**
 * Browser only: file storage, in the browser's own file system where a page can write there, otherwise in IndexedDB.
 * A path is a list of names. Writes are atomic: a file appears or changes only when complete, even with two tabs.
 */
import { createTable } from './browserTable';

export type Path = readonly string[];
export type Put = (chunk: Blob | Uint8Array) => Promise<void>;

export interface Found {
  /** Null for a folder. */
  blob: Blob | null;
  modified: number;
}

/**
 * Two stores implement this, one on the browser's file system and one on a table, so callers must
 * not depend on which they get.
 */
export interface FileStore {
  find(path: Path): Promise<Found | null>;
  /** Empty if the folder does not exist. */
  children(path: Path): Promise<[name: string, found: Found][]>;
  makeFolder(path: Path): Promise<void>;
  /** If `fill` fails, the old file stays. */
  write(path: Path, fill: (put: Put) => Promise<void>): Promise<void>;
  append(path: Path, chunk: Uint8Array): Promise<void>;
  moveFile(from: Path, to: Path): Promise<void>;
  remove(path: Path): Promise<void>;
}

const parentOf = (path: Path) => path.slice(0, -1);
const lastOf = (path: Path) => path[path.length - 1] ?? '';
const keyOf = (path: Path) => path.join('/');
const storable = (chunk: Blob | Uint8Array) => chunk as Blob | Uint8Array<ArrayBuffer>;

/** Serialises writes to the same file, in this tab and in others. */
let lastWrite: Promise<unknown> = Promise.resolve();
/**
 * Not reentrant: work that calls this again for the same path would wait for itself forever.
 * Without the Web Locks API, one queue serves all paths, in this tab only.
 */
function inTurn<T>(path: Path, work: () => Promise<T>): Promise<T> {
  if (navigator.locks) return navigator.locks.request(`ruzuvavi.file.${keyOf(path)}`, work) as Promise<T>;
  // Passing `work` twice runs it even after the previous write failed, so one error doesn't block
  // the queue.
  const next = lastWrite.then(work, work);
  lastWrite = next;
  return next;
}

type Folder = FileSystemDirectoryHandle;
type MovableFile = FileSystemFileHandle & { move(parent: Folder, name: string): Promise<void> };

/** Files being written. Those older than a day were left behind by a page that was closed. */
const UNFINISHED = ['unfinished'];
const UNFINISHED_MS = 24 * 60 * 60 * 1000;

function nullIfNotFound(error: { name?: string }): null {
  if (error.name === 'NotFoundError') return null;
  throw error;
}

function browserFileSystem(root: Folder): FileStore {
  // Walks down from the root one name at a time. With `create`, each missing folder on the way is
  // made; otherwise the first one missing throws NotFoundError. An empty path gives the root.
  async function folderAt(path: Path, create = false): Promise<Folder> {
    let folder = root;
    for (const name of path) folder = await folder.getDirectoryHandle(name, { create });
    return folder;
  }

  async function foundOf(entry: FileSystemHandle): Promise<Found> {
    if (entry.kind === 'directory') return { blob: null, modified: 0 };
    const file = await (entry as FileSystemFileHandle).getFile();
    return { blob: file, modified: file.lastModified };
  }

  // The root has no name in a parent, so it is returned directly. Other names are tried as a file
  // first; a TypeMismatchError then means that a folder has the name.
  async function entryAt(path: Path): Promise<FileSystemHandle | null> {
    if (path.length === 0) return root;
    const name = lastOf(path);
    const parent = await folderAt(parentOf(path)).catch(nullIfNotFound);
    if (!parent) return null;
    return parent.getFileHandle(name).catch((error) => {
      if (error.name === 'TypeMismatchError') return parent.getDirectoryHandle(name);
      return nullIfNotFound(error);
    });
  }

  const store: FileStore = {
    async find(path) {
      const entry = await entryAt(path);
      return entry && foundOf(entry).catch(nullIfNotFound);
    },

    async children(path) {
      const folder = await folderAt(path).catch(nullIfNotFound);
      const entries: FileSystemHandle[] = [];
      if (folder) for await (const entry of folder.values()) entries.push(entry);
      const found = await Promise.all(entries.map((entry) => foundOf(entry).catch(nullIfNotFound)));
      // An entry removed between the listing and its reading has become null, and is left out.
      // Indexes still match because nothing was filtered before.
      return entries.flatMap((entry, i) => (found[i] ? [[entry.name, found[i]]] : []));
    },

    async makeFolder(path) {
      await folderAt(path, true);
    },

    // Fills a file with a random name in the unfinished folder, then moves it to its place. Only
    // the move takes the lock, so a slow `fill` doesn't hold up other writers; of two writes to
    // one path, the last to be moved stays.
    async write(path, fill) {
      const unfinished = await folderAt(UNFINISHED, true);
      const name = crypto.randomUUID();
      const file = (await unfinished.getFileHandle(name, { create: true })) as MovableFile;
      try {
        const writable = await file.createWritable();
        try {
          await fill((chunk) => writable.write(storable(chunk)));
        } catch (error) {
          // Ends the open stream first, because the browser refuses to remove a file that is still
          // being written.
          await writable.abort();
          throw error;
        }
        // The data reaches the file only on closing, so this must come before the move.
        await writable.close();
        const parent = await folderAt(parentOf(path), true);
        await inTurn(path, () => file.move(parent, lastOf(path)));
      } catch (error) {
        // A failed removal is ignored so that the caller gets the original error.
        await unfinished.removeEntry(name).catch(() => {});
        throw error;
      }
    },

    append: (path, chunk) =>
      inTurn(path, async () => {
        const parent = await folderAt(parentOf(path), true);
        const file = await parent.getFileHandle(lastOf(path), { create: true });
        // The size is read while holding the lock, so no other append can come in between. With
        // 100 bytes stored, a chunk of 20 goes to position 100 and the file ends at 120. A new
        // file starts at 0.
        const { size } = await file.getFile();
        // Without `keepExistingData` the stream would start from an empty file and the old content
        // would be lost.
        const writable = await file.createWritable({ keepExistingData: true });
        await writable.write({ type: 'write', position: size, data: storable(chunk) });
        await writable.close();
      }),

    async moveFile(from, to) {
      const file = (await entryAt(from)) as MovableFile;
      const parent = await folderAt(parentOf(to), true);
      await inTurn(to, () => file.move(parent, lastOf(to)));
    },

    // Removing something that doesn't exist succeeds. A folder goes with all its content.
    remove: (path) =>
      inTurn(path, async () => {
        const parent = await folderAt(parentOf(path)).catch(nullIfNotFound);
        await parent?.removeEntry(lastOf(path), { recursive: true }).catch(nullIfNotFound);
      }),
  };

  // Runs once when the store is opened, without delaying it. A file last modified 25 hours ago is
  // removed; one from 2 hours ago stays, as another tab may still be writing it.
  async function clearUnfinished() {
    for (const [name, { modified }] of await store.children(UNFINISHED)) {
      if (modified < Date.now() - UNFINISHED_MS) await store.remove([...UNFINISHED, name]);
    }
  }
  clearUnfinished().catch(() => {});

  return store;
}

/** For tests, and for browsers in which pages can't write to the file system. */
function tableFileStore(): FileStore {
  const table = createTable<Found>('files');
  // The table is flat: the joined path is the key, and a row with a null blob stands for a folder.
  const put = (path: Path, blob: Blob | null) => table.write([[keyOf(path), { blob, modified: Date.now() }]]);

  async function within(path: Path): Promise<string[]> {
    // The closing slash keeps `a/bc` from counting as content of `a/b`. For the root, the empty
    // start matches every key.
    const start = path.length === 0 ? '' : `${keyOf(path)}/`;
    return (await table.keys()).filter((key) => key.startsWith(start));
  }

  const store: FileStore = {
    async find(path) {
      const [found] = await table.get([keyOf(path)]);
      if (found) return found;
      // Writing a file adds no rows for its parents, so a folder also exists when any key lies
      // below it.
      return (await within(path)).length > 0 ? { blob: null, modified: 0 } : null;
    },

    async children(path) {
      // For the path `a`, the keys `a/b`, `a/c/d` and `a/c/e` give the names `b`, `c`, `c`; the
      // set keeps one `c`.
      const names = new Set((await within(path)).map((key) => key.split('/')[path.length]!));
      const found = await Promise.all([...names].map((name) => store.find([...path, name])));
      return [...names].flatMap((name, i) => (found[i] ? [[name, found[i]]] : []));
    },

    async makeFolder(path) {
      if (!(await store.find(path))) await put(path, null);
    },

    async write(path, fill) {
      // Chunks are gathered in memory and stored in one go after `fill` ends, so a failing `fill`
      // leaves the old row untouched.
      const chunks: Blob[] = [];
      await fill(async (chunk) => {
        // The blob takes a copy of the bytes, so the caller may reuse its buffer for the next
        // chunk.
        chunks.push(new Blob([storable(chunk)]));
      });
      await put(path, new Blob(chunks));
    },

    append: (path, chunk) =>
      inTurn(path, async () => {
        const old = await store.find(path);
        await put(path, new Blob([old?.blob ?? '', storable(chunk)]));
      }),

    async moveFile(from, to) {
      const found = await store.find(from);
      await table.write([
        [keyOf(from), undefined],
        [keyOf(to), found!],
      ]);
    },

    async remove(path) {
      // Rows below a folder are independent of its own row, so they have to be listed and removed
      // with it.
      const keys = [keyOf(path), ...(await within(path))];
      await table.write(keys.map((key) => [key, undefined]));
    },
  };
  return store;
}

/**
 * Holds the promise, not the store, so that calls made during opening share one store.
 */
let opened: Promise<FileStore> | undefined;

export function fileStore(): Promise<FileStore> {
  opened ??= (async () => {
    const { prototype } = globalThis.FileSystemFileHandle ?? { prototype: {} };
    // Both methods are needed: `write` fills a file through the first and puts it in place with
    // the second.
    if (!('createWritable' in prototype && 'move' in prototype)) return tableFileStore();
    // Some browsers disable their file system in private windows.
    return navigator.storage.getDirectory().then(browserFileSystem, tableFileStore);
  })();
  return opened;
}

const ROOT = 'file:///';

export const pathOf = (uri: string): Path => uri.slice(ROOT.length).split('/').filter(Boolean).map(decodeURIComponent);

/** The content of any address that the app can read, or null if there is none. */
export async function readBlob(uri: string): Promise<Blob | null> {
  // A folder has a null blob, so it gives null just as a missing file does.
  if (uri.startsWith(ROOT)) return (await (await fileStore()).find(pathOf(uri)))?.blob ?? null;
  return fetch(uri).then(
    (answer) => answer.blob(),
    () => null,
  );
}
