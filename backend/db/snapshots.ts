// Databases as they are right after the migrations, kept between starts under .build/.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from '../root.ts';
import { type Migration, systemPart } from './migrate.ts';

const folder = join(root, '.build', 'snapshots');
/** Each takes 40 MB. */
const KEPT = 8;

/** The file for the database that these migrations make. */
export function snapshotFile(migrations: Migration[]) {
  const content = [systemPart(), ...migrations].map(({ name, hash }) => name + hash).join();
  return join(folder, `${createHash('sha256').update(content).digest('hex').slice(0, 32)}.tar`);
}

/** Read when Postgres takes it: a real blob would stay in memory as long as the database is open. */
export function readSnapshot(file: string) {
  if (!existsSync(file)) return undefined;
  return { type: '', arrayBuffer: async () => new Uint8Array(readFileSync(file)).buffer } as Blob;
}

export async function saveSnapshot(file: string, data: Blob) {
  try {
    mkdirSync(folder, { recursive: true });
    const part = `${file}.${process.pid}`;
    writeFileSync(part, Buffer.from(await data.arrayBuffer()));
    renameSync(part, file);
    const age = (name: string) => statSync(join(folder, name)).mtimeMs;
    const newestFirst = readdirSync(folder).sort((a, b) => age(b) - age(a));
    for (const name of newestFirst.slice(KEPT)) rmSync(join(folder, name), { force: true });
  } catch {
    // Only the next start would have been faster.
  }
}
