import { randomInt } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { writeDurably } from './db/durableFiles.ts';
import type { Database } from './db/types.ts';

/** Leaves out characters that are easily confused. */
const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

export const teamCodeFile = (folder: string) => join(folder, 'team-code.txt');

/**
 * Creates this installation's team code. The first user who enters it at /admin becomes an admin. The database stores
 * only its hash.
 */
export async function openTeamCode(db: Database, folder: string): Promise<void> {
  const file = teamCodeFile(folder);
  if (!existsSync(file)) {
    const code = Array.from({ length: 10 }, () => LETTERS[randomInt(LETTERS.length)]).join('');
    writeDurably(file, `RUZU-${code}\n`);
  }
  await db.system(
    "update private.settings set value = extensions.crypt($1, extensions.gen_salt('bf')) where name = 'admin_code'",
    [readFileSync(file, 'utf8').trim()],
  );
}
