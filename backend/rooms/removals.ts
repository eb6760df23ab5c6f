import { existsSync, readFileSync } from 'node:fs';
import { writeDurably } from '../db/durableFiles.ts';

/** In seconds. Room tokens are valid for about a week, so older removals have no effect. */
const KEPT = 30 * 86_400;

/** Who was removed from which room. Stored in a file, because old room tokens are still valid after a restart. */
export class Removals {
  private readonly times: Map<string, number>;

  constructor(private readonly file: string) {
    this.times = new Map(existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as [string, number][]) : []);
  }

  /** From now on, the person needs a room token that was created at `time`, in seconds, or later. */
  add(room: string, identity: string, time: number) {
    for (const [who, at] of this.times) if (at < Date.now() / 1000 - KEPT) this.times.delete(who);
    this.times.set(`${room}\n${identity}`, time);
    // With a damaged file, no call could start.
    writeDurably(this.file, JSON.stringify([...this.times]));
  }

  /** Whether a room token that was created at `time` is no longer valid. */
  covers(room: string, identity: string, time: number) {
    return time < (this.times.get(`${room}\n${identity}`) ?? 0);
  }
}
