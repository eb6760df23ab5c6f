/**
 * A cache folder with a size limit: the least recently used files are deleted first. Its index survives restarts. Once per
 * run, the index is compared with the files in the folder, because the system clears caches too.
 */
import { files } from '@/platform/files';
import { keyValue } from '@/platform/keyValue';
import { lateWriter, readRecord } from './storedRecord';

interface CacheEntry {
  /** Time of the last use in ms. */
  t: number;
  /** The size in bytes. */
  s: number;
  /** Marks a file that is too large to cache. */
  big?: true;
  /** Path of the stored object that the file is a copy of, unless the file name contains it. */
  of?: string;
}

type CacheIndex = Record<string, CacheEntry>;

const TRIM_TO = 0.9;
const DAY_MS = 24 * 3_600_000;
const BIG_MS = 30 * DAY_MS;
const SCAN_DELAY_MS = 3000;

/** The names of the files to delete so that the rest fits, oldest first. */
export function planEvictions(
  index: CacheIndex,
  cap: number,
  inUse: (name: string) => boolean = () => false,
): string[] {
  let sum = Object.values(index).reduce((total, { s }) => total + (s || 0), 0);
  if (sum <= cap) return [];
  const evicted: string[] = [];
  for (const [name, { s }] of Object.entries(index).sort(([, a], [, b]) => a.t - b.t)) {
    if (sum <= TRIM_TO * cap) break;
    if (inUse(name)) continue;
    evicted.push(name);
    sum -= s || 0;
  }
  return evicted;
}

export const partName = (name: string) => `${name}.part`;

/** Recognises the files of an interrupted download; null for a finished file. Only complete parts can be used later. */
export function leftoverOf(name: string): { base: string; resumable: boolean } | null {
  const [, base, number] = /^(.+)\.(?:part(\d*)|locked)$/.exec(name) ?? [];
  return base ? { base, resumable: !!number } : null;
}

export function shouldRemoveLeftover(name: string, inUse: boolean, ageMs: number, longestMs: number): boolean {
  const leftover = leftoverOf(name);
  return !!leftover && !inUse && (!leftover.resumable || ageMs > longestMs);
}

export class DiskLru {
  private index: CacheIndex = {};
  private loading: Promise<CacheIndex> | undefined;
  private readonly saveSoon: () => void;
  private readonly running = new Map<string, Promise<string>>();

  constructor(
    private readonly folder: string,
    private readonly key: string,
    private readonly cap: number,
  ) {
    this.saveSoon = lateWriter(key, () => this.index);
  }

  uriOf(name: string): string {
    return files.join(files.cacheFolder, this.folder, name);
  }

  private load(): Promise<CacheIndex> {
    this.loading ??= readRecord<CacheEntry>(this.key).then((stored) => {
      this.index = stored;
      setTimeout(() => this.scan().catch(() => {}), SCAN_DELAY_MS);
      return stored;
    });
    return this.loading;
  }

  /** Runs the work for a name only once at a time. Further callers get the same result. */
  once(name: string, work: () => Promise<string>): Promise<string> {
    const running = this.running.get(name);
    if (running) return running;
    const started: Promise<string> = work().finally(() => {
      if (this.running.get(name) === started) this.running.delete(name);
    });
    this.running.set(name, started);
    return started;
  }

  private readonly inUse = (name: string) => this.running.has(name);

  /** Returns the URI of the file, or null when it isn't cached. Counts as a use. */
  async find(name: string): Promise<string | null> {
    const uri = this.uriOf(name);
    const size = (await files.info(uri))?.size;
    if (!size) return null;
    this.load().then((index) => this.note(name, { ...index[name], s: size }));
    return uri;
  }

  async findCopyOf(path: string): Promise<string | null> {
    const found = Object.entries(await this.load()).find(([, entry]) => entry.of === path);
    return found ? this.find(found[0]) : null;
  }

  async isBig(name: string): Promise<boolean> {
    return (await this.load())[name]?.big === true;
  }

  private note(name: string, entry: Omit<CacheEntry, 't'>) {
    this.index[name] = { ...entry, t: Date.now() };
    this.saveSoon();
  }

  async noteBig(name: string): Promise<void> {
    await this.load();
    this.note(name, { s: 0, big: true });
  }

  /** Registers a new file in the folder. `of`: the path of the stored object that it is a copy of. */
  async add(name: string, size: number, of?: string): Promise<void> {
    await this.load();
    this.note(name, { s: size, of });
    await this.trim();
  }

  /** Moves a finished file into the cache. Must be called within the work of `once`. `of`: like that of `add`. */
  async keep(name: string, file: string, of?: string): Promise<string> {
    const size = (await files.info(file))?.size ?? 0;
    // The cache was cleared meanwhile, and nothing from before may come back.
    if (size === 0 || !this.inUse(name)) {
      await files.remove(file).catch(() => {});
      throw new Error('download incomplete');
    }
    const uri = this.uriOf(name);
    await files.move(file, uri);
    await this.add(name, size, of);
    return uri;
  }

  async clear(): Promise<void> {
    this.running.clear();
    const index = await this.load();
    for (const name of Object.keys(index)) delete index[name];
    // Deleted at once, because the app may be closed before the next delayed write. The names show whose files were cached.
    await keyValue.removeItem(this.key).catch(() => {});
    await files.remove(files.join(files.cacheFolder, this.folder));
    await this.scan();
  }

  /** Deletes all files that no download is using. */
  async empty(): Promise<void> {
    await this.scan();
    await this.trim(0);
    this.saveSoon();
  }

  private async trim(cap = this.cap) {
    const index = await this.load();
    for (const name of planEvictions(index, cap, this.inUse)) {
      delete index[name];
      await files.remove(this.uriOf(name)).catch(() => {});
    }
  }

  /** Updates the index to match the folder, and removes the remains of interrupted downloads. */
  async scan(): Promise<void> {
    const index = await this.load();
    const began = Date.now();
    const seen = new Set<string>();
    for (const { name, size, isFolder, modified } of await files.list(files.join(files.cacheFolder, this.folder))) {
      const leftover = leftoverOf(name);
      if (isFolder) continue;
      if (!leftover) {
        seen.add(name);
        index[name] ??= { t: modified || began, s: size };
      } else if (shouldRemoveLeftover(name, this.inUse(leftover.base), began - modified, DAY_MS)) {
        await files.remove(this.uriOf(name)).catch(() => {});
      }
    }
    for (const [name, { t, big }] of Object.entries(index)) {
      const isCurrent = seen.has(name) || this.inUse(name) || t >= began || (big && began - t < BIG_MS);
      if (!isCurrent) delete index[name];
    }
    await this.trim();
    this.saveSoon();
  }
}
