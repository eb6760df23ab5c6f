import { existsSync, readFileSync, renameSync, writeFileSync } from 'node:fs';

/** Passes live for a week or so; none that is older than this can still be good. */
const KEPT = 30 * 86_400;

/** Who was removed from which room. Kept in a file, since their old passes outlive this process. */
export class Removals {
  private readonly times: Map<string, number>;

  constructor(private readonly file: string) {
    this.times = new Map(existsSync(file) ? (JSON.parse(readFileSync(file, 'utf8')) as [string, number][]) : []);
  }

  /** From now on the person needs a pass that is made at `time`, in seconds, or later. */
  add(room: string, identity: string, time: number) {
    for (const [who, at] of this.times) if (at < Date.now() / 1000 - KEPT) this.times.delete(who);
    this.times.set(`${room}\n${identity}`, time);
    // Whole or not at all: without it no call could begin.
    writeFileSync(`${this.file}.new`, JSON.stringify([...this.times]), { mode: 0o600 });
    renameSync(`${this.file}.new`, this.file);
  }

  /** Whether a pass that was made at `time` no longer counts. */
  covers(room: string, identity: string, time: number) {
    return time < (this.times.get(`${room}\n${identity}`) ?? 0);
  }
}
