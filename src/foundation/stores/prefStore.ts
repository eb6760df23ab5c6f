/**
 * Keeps preferences in memory and in storage: each is read once and then served from memory, and writes are batched.
 * Failed writes, such as on a full disk, stay pending and are repeated with the next ones.
 */
import { logFailure } from '../errors';
import type { LongValues } from './longValues';

export interface PrefStorage {
  items: { get(name: string): string | null; set(name: string, value: string): void; remove(name: string): void };
  longValues: LongValues;
}

interface PrefStore {
  read(name: string, fallback: string): string;
  write(name: string, value: string): void;
  /** Removes the name from storage as well. */
  remove(name: string): void;
  /**
   * Like `write`, for changes whose order matters: none reaches storage before the earlier ones, and no later change
   * of the same name overtakes it.
   */
  writeInOrder(name: string, value: string): void;
  flush(): void;
  /** Reads these items again when they are next needed, because another browser tab has changed them. */
  forget(items: readonly string[]): void;
}

const BATCH_MS = 500;
const IN_FILE = '@file';
export const itemName = (name: string) => `ruzuvavi.${name}`;

export function createPrefStore({ items, longValues }: PrefStorage): PrefStore {
  /** Null: storage holds no value. */
  const cache = new Map<string, string | null>();
  /** Null: the value is to be removed. */
  const pending = new Map<string, string | null>();
  const ordered: [name: string, value: string][] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let deadline = 0;

  function readStored(name: string): string | null {
    const value = items.get(itemName(name));
    return value === IN_FILE ? longValues.read(name) : value;
  }

  function writeStored(name: string, value: string | null): void {
    if (value === null) {
      items.remove(itemName(name));
      longValues.remove(name);
      return;
    }
    // A text that equals the marker would otherwise be read back as an old long value.
    if (value.length > longValues.above || value === IN_FILE) {
      longValues.write(name, value);
      items.set(itemName(name), IN_FILE);
    } else {
      items.set(itemName(name), value);
      longValues.remove(name);
    }
  }

  function tryToStore(name: string, value: string | null): boolean {
    try {
      writeStored(name, value);
      return true;
    } catch (error) {
      logFailure('Storing a preference', error);
      return false;
    }
  }

  function flush(): void {
    clearTimeout(timer);
    timer = undefined;
    while (ordered[0] && tryToStore(...ordered[0])) ordered.shift();
    for (const [name, value] of pending) {
      const waits = ordered.some(([ahead]) => ahead === name);
      if (!waits && tryToStore(name, value)) pending.delete(name);
    }
  }

  function flushWithin(delay: number): void {
    const due = Date.now() + delay;
    if (timer !== undefined && deadline <= due) return;
    clearTimeout(timer);
    deadline = due;
    timer = setTimeout(flush, delay);
  }

  return {
    read(name, fallback) {
      let value = cache.get(name);
      if (value === undefined) {
        try {
          value = readStored(name);
        } catch {
          return fallback;
        }
        cache.set(name, value);
      }
      return value ?? fallback;
    },

    write(name, value) {
      if (cache.get(name) === value && !pending.has(name)) return;
      cache.set(name, value);
      pending.set(name, value);
      // Clears without delay, because a cleared value often must not be found again.
      flushWithin(value === '' ? 0 : BATCH_MS);
    },

    remove(name) {
      if (cache.get(name) === null && !pending.has(name)) return;
      cache.set(name, null);
      pending.set(name, null);
      flushWithin(0);
    },

    writeInOrder(name, value) {
      cache.set(name, value);
      pending.delete(name);
      ordered.push([name, value]);
      flushWithin(0);
    },

    flush,

    forget(items) {
      const unwritten = new Set([...pending.keys(), ...ordered.map(([name]) => name)]);
      for (const item of items) {
        const name = item.slice(itemName('').length);
        if (!unwritten.has(name)) cache.delete(name);
      }
    },
  };
}
