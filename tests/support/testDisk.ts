/*
 * Keeps short and long values in two maps in memory, and sends the writes to both through one
 * method that can refuse them by name.
 */
import type { LongValues } from '@/foundation/stores/longValues';
import type { PrefStorage } from '@/foundation/stores/prefStore';

/**
 * A phone's storage with configurable faults. To simulate a restart, create another preference store on the same disk.
 */
export class TestDisk implements PrefStorage {
  readonly stored = new Map<string, string>();
  readonly files = new Map<string, string>();
  readonly writes: string[] = [];
  /**
   * Affects `items.get` alone: reads from `files`, writes and removals still work.
   */
  unreadable = false;
  refuses: (name: string) => boolean = () => false;

  readonly items = {
    get: (name: string): string | null => {
      if (this.unreadable) throw new Error('The store cannot be read');
      return this.stored.get(name) ?? null;
    },
    set: (name: string, value: string) => this.write(this.stored, name, value),
    remove: (name: string) => void this.stored.delete(name),
  };

  readonly longValues: LongValues = {
    above: 1800,
    read: (name) => this.files.get(name) ?? null,
    write: (name, value) => this.write(this.files, name, value),
    remove: (name) => void this.files.delete(name),
  };

  private write(to: Map<string, string>, name: string, value: string) {
    // Throws before the log and the map change, so a refused write keeps the old value and adds no
    // entry to `writes`.
    if (this.refuses(name)) throw new Error('No space left on device');
    this.writes.push(name);
    to.set(name, value);
  }
}
