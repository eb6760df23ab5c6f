import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { root } from '../root.ts';
import type { Session } from './engine.ts';
import type { DatabaseError } from './types.ts';

export interface Migration {
  name: string;
  sql: string;
  hash: string;
}

const read = (path: string): Migration => {
  const sql = readFileSync(path, 'utf8');
  return { name: basename(path), sql, hash: createHash('sha256').update(sql).digest('hex') };
};

/** The SQL for what a hosted project has before the project's own migrations. */
export const systemPart = () => read(join(root, 'backend', 'db', 'system.sql'));
/** The hash of an older system.sql, which also contained what is in liveFeed.sql now. */
const WITH_LIVE_FEED = 'bbc59e96a01f677b026abaf79d76338c1d7b392ad22c1076be5926acdaf488b9';

export function migrationsIn(folder: string): Migration[] {
  if (!existsSync(folder)) return [];
  const names = readdirSync(folder).filter((name) => name.endsWith('.sql'));
  return names.sort().map((name) => read(join(folder, name)));
}

/** Thrown when the SQL that created the data is not the SQL of this version. */
export class EditedMigration extends Error {
  constructor(name: string) {
    super(
      `Your data are safe. They were made by a version with another ${name}, and that version still opens them. This ` +
        'one needs a data folder of its own, as with: DATA=.data-new npm start. If you edited the file yourself, put ' +
        'it back as it was and write the change as a new migration.',
    );
  }
}

const failed = (migration: Migration, cause: DatabaseError & { position?: string }) => {
  const line = cause.position ? migration.sql.slice(0, Number(cause.position)).split('\n').length : 0;
  const more = [cause.detail, cause.hint].filter(Boolean).join(' ');
  return new Error(`${migration.name}${line ? ` line ${line}` : ''}: ${cause.message}${more ? ` (${more})` : ''}`, {
    cause,
  });
};

/** Updates the database. Each file is one transaction, run as the role that owns the project's tables. */
export async function migrate(session: Session, migrations: Migration[]) {
  const [fresh] = await session.query(`select to_regclass('backend.migrations') is null as yes`, []);
  const system = systemPart();
  const remember = ({ name, hash }: Migration) =>
    `insert into backend.migrations (name, hash) values ('${name}', '${hash}');`;
  if (fresh?.yes) {
    try {
      await session.exec(`${system.sql}\n;${remember(system)}`);
    } catch (error) {
      throw failed(system, error as DatabaseError);
    }
  }
  const done = await session.query('select name, hash from backend.migrations order by name', []);
  for (const { name, hash } of done) {
    const now = [system, ...migrations].find((migration) => migration.name === name);
    if (now?.hash !== hash && hash !== WITH_LIVE_FEED) throw new EditedMigration(String(name));
  }
  for (const migration of migrations) {
    if (done.some(({ name }) => name === migration.name)) continue;
    try {
      // All on one line, so that the line numbers of errors match the file.
      await session.exec(`set local role postgres; ${migration.sql}\n; set local role none; ${remember(migration)}`);
    } catch (error) {
      throw failed(migration, error as DatabaseError);
    }
  }
  await session.exec(read(join(root, 'backend', 'db', 'liveFeed.sql')).sql);
}
