// Snapshots of databases right after the migrations, kept between starts in .build/.
import { createHash } from 'node:crypto';
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from '../root.ts';
import { type Migration, systemPart } from './migrate.ts';

const folder = join(root, '.build', 'snapshots');
/** Each snapshot takes 40 MB. */
const KEPT = 8;

/** The snapshot file of the database that these migrations create. */
export function snapshotFile(migrations: Migration[]) {
  const content = [systemPart(), ...migrations].map(({ name, hash }) => name + hash).join();
  return join(folder, `${createHash('sha256').update(content).digest('hex').slice(0, 32)}.tar`);
}

/** The file is only read when Postgres needs it: a real Blob would stay in memory as long as the database is open. */
export function readSnapshot(file: string) {
  try {
    // Another process may delete the snapshots that were not used for the longest time.
    utimesSync(file, new Date(), new Date());
  } catch {
    return undefined;
  }
  return { type: '', arrayBuffer: async () => new Uint8Array(readFileSync(file)).buffer } as Blob;
}

export async function saveSnapshot(file: string, data: Blob) {
  try {
    mkdirSync(folder, { recursive: true });
    const part = `${file}.${process.pid}`;
    // A file that a power cut left empty would let no new database begin.
    writeFileSync(part, Buffer.from(await data.arrayBuffer()), { flush: true });
    renameSync(part, file);
    const age = (name: string) => statSync(join(folder, name)).mtimeMs;
    const lastUsedFirst = readdirSync(folder).sort((a, b) => age(b) - age(a));
    for (const name of lastUsedFirst.slice(KEPT)) rmSync(join(folder, name), { force: true });
  } catch {
    // Without a snapshot, only the next start takes longer.
  }
}
