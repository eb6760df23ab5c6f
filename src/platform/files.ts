/*
 * Implements `Files` on the phone's file system through Expo. Small helpers find out whether a URI
 * is a folder or a file, create missing parents and replace content by way of a second file.
 * Downloads follow the same idea: they grow in a folder of their own and move to their target only
 * when complete. Failed transfers end in one common network error, except when the caller aborted
 * them.
 */
import { Directory, File, FileMode, Paths } from 'expo-file-system';
import { join, nameOf } from './paths';
import { beginsLikePortalPage } from './portalPages';
import type { FileInfo, Files, Transfer } from './types';

const withoutSlash = (uri: string) => uri.replace(/\/+$/, '');
const documentFolder = withoutSlash(Paths.document.uri);
const GONE = 'There is no such file';
const cacheFolder = withoutSlash(Paths.cache.uri);

/**
 * An existing parent is no error, so every write can call this first.
 */
const makeParent = (uri: string) => new File(uri).parentDirectory.create({ intermediates: true, idempotent: true });

/**
 * Asks for a folder first and then for a file. Null means that neither exists. Folders report 0 as
 * their time of change.
 */
function infoOf(uri: string): FileInfo | null {
  const folder = new Directory(uri);
  if (folder.exists) return { uri, name: nameOf(uri), size: folder.size ?? 0, isFolder: true, modified: 0 };
  const file = new File(uri);
  if (!file.exists) return null;
  return { uri, name: nameOf(uri), size: file.size, isFolder: false, modified: file.lastModified ?? 0 };
}

/** Writes the new content beside the old file and then moves it over, so that a full disk damages neither. */
function replace(uri: string, content: string | Uint8Array) {
  makeParent(uri);
  const next = new File(`${uri}.next`);
  next.write(content);
  next.moveSync(new File(uri), { overwrite: true });
}

/**
 * Does nothing if the URI doesn't exist.
 */
function remove(uri: string) {
  const folder = new Directory(uri);
  const found = folder.exists ? folder : new File(uri);
  if (found.exists) found.delete();
}

async function relocate(how: 'copy' | 'move', from: string, to: string) {
  // Must come first: overwriting deletes the target, which here would be the source itself.
  if (from === to) return;
  const folder = new Directory(from);
  const file = new File(from);
  // The library deletes the target before it checks the source.
  if (!folder.exists && !file.exists) throw new Error(GONE);
  // Runs after the check above, so a missing source leaves no new folder behind.
  makeParent(to);
  if (folder.exists) {
    // If the target folder exists, the library puts the source inside it.
    remove(to);
    await folder[how](new Directory(to));
  } else {
    await file[how](new File(to), { overwrite: true });
  }
}

/** Native errors for a lost connection have many wordings. Callers already handle this one, which `fetch` throws. */
function networkErrorOf(error: unknown, { signal }: Transfer): unknown {
  // An abort keeps its own error, so that callers can tell it from a lost connection.
  return signal?.aborted ? error : Object.assign(new TypeError('Network request failed'), { cause: error });
}

const downloads = join(cacheFolder, 'downloading');
/**
 * Names the part files of this run. Zero also means that no download has started yet.
 */
let downloadCount = 0;

export const files: Files = {
  documentFolder,
  cacheFolder,
  join,
  info: async (uri) => infoOf(uri),

  async list(folder) {
    const found = new Directory(folder);
    if (!found.exists) return [];
    // Builds each URI from the caller's `folder` and the entry's name. An entry that vanished
    // since the listing is left out.
    return found.list().flatMap((entry) => infoOf(join(folder, nameOf(withoutSlash(entry.uri)))) ?? []);
  },

  async makeFolder(uri) {
    new Directory(uri).create({ intermediates: true, idempotent: true });
  },

  copy: (from, to) => relocate('copy', from, to),
  move: (from, to) => relocate('move', from, to),
  remove: async (uri) => remove(uri),
  readText: (uri) => new File(uri).text(),
  writeText: async (uri, text) => replace(uri, text),

  async readBytes(uri, offset = 0, length) {
    const file = new File(uri);
    // Files that other apps share can only be read from the start.
    if (!uri.startsWith('file:') || (offset === 0 && length === undefined)) {
      // Reads the whole file and returns a view of the wanted part.
      return (await file.bytes()).subarray(offset, length === undefined ? undefined : offset + length);
    }
    const handle = file.open();
    try {
      // Limits the read to what the file holds: with 1000 bytes, offset 900 and length 500, it
      // reads 100. An offset behind the end gives 0.
      const rest = Math.max(0, (handle.size ?? 0) - offset);
      handle.offset = offset;
      return handle.readBytes(Math.min(length ?? rest, rest));
    } finally {
      handle.close();
    }
  },

  writeBytes: async (uri, bytes) => replace(uri, bytes),

  async appendBytes(uri, bytes) {
    makeParent(uri);
    new File(uri).write(bytes, { append: true });
  },

  async replaceBytes(uri, offset, bytes) {
    const handle = new File(uri).open(FileMode.ReadWrite);
    try {
      // Writing starts at this position and changes the file in place, without the second file
      // that `replace` uses.
      handle.offset = offset;
      handle.writeBytes(bytes);
    } finally {
      handle.close();
    }
  },

  freeSpace: async () => Paths.availableDiskSpace,
  hasSpace: async (bytes) => Paths.availableDiskSpace >= bytes,
  showable: async (uri) => uri,

  async upload(uri, url, options = {}) {
    const { method, headers, signal, onProgress } = options;
    const file = new File(uri);
    if (!file.exists) throw new Error(GONE);
    try {
      // Passes on status and body as they come, so callers must check the status themselves.
      const { status, body } = await file.upload(url, {
        httpMethod: method,
        headers,
        signal,
        onProgress: onProgress && ((now) => onProgress(now.bytesSent, now.totalBytes)),
      });
      return { status, body };
    } catch (error) {
      throw networkErrorOf(error, options);
    }
  },

  async download(url, uri, options = {}) {
    const { headers, signal, onProgress } = options;
    // Deletes what an earlier run of the app left unfinished.
    if (downloadCount === 0) remove(downloads);
    // The count rises before the first `await`. Parallel downloads thus get separate files, and
    // only the first one clears the folder.
    const part = join(downloads, String(++downloadCount));
    makeParent(part);
    try {
      // A negative total, for an unknown size, reaches the caller as 0.
      await File.downloadFileAsync(url, new File(part), {
        headers,
        signal,
        idempotent: true,
        onProgress: onProgress && ((now) => onProgress(now.bytesWritten, Math.max(0, now.totalBytes))),
      });
    } catch (error) {
      remove(part);
      // The library reports a refused request only in the error's text: "status: 404" gives 404.
      // Without a match the result is NaN, and the error counts as a network error.
      const status = Number(/status: (\d{3})/.exec(String(error))?.[1]);
      if (status) return { status, size: 0 };
      throw networkErrorOf(error, options);
    }
    const { size } = new File(part);
    // A portal's page can arrive in place of the file. Its first 100 bytes give it away, and the
    // download then fails like a lost connection, before anything at `uri` changes.
    if (beginsLikePortalPage(await files.readBytes(part, 0, 100), url)) {
      remove(part);
      throw networkErrorOf(undefined, options);
    }
    // Only a complete file gets here, so an older one at `uri` survives each failure above.
    await relocate('move', part, uri);
    return { status: 200, size };
  },
};
