// Checks that no migration was changed after hosted databases have run it. `supabase db push` compares only the files'
// names, so a change would never reach them. After a push, `--released` adds all present files to the list.
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fail, filesBelow, root } from './lib/tools.mjs';

const list = join(root, 'supabase', 'released.txt');
const migrations = join(root, 'supabase', 'migrations');
const digestOf = (file) => createHash('sha256').update(readFileSync(file)).digest('hex');
const lines = readFileSync(list, 'utf8').trim().split('\n');
const released = new Map(lines.filter((line) => !line.startsWith('#')).map((line) => line.split('  ').reverse()));

const changed = [...released].filter(([name, digest]) => {
  const file = join(migrations, name);
  return !existsSync(file) || digestOf(file) !== digest;
});
if (changed.length) {
  const names = changed.map(([name]) => name).join(', ');
  fail(
    `People's database has run ${names} already. Put it back as it was, and write the change as a new migration: ` +
      'see "Once it is live" in docs/go-live.md.',
  );
}
if (process.argv.includes('--released')) {
  const added = [...filesBelow(migrations)].filter((file) => file.endsWith('.sql') && !released.has(basename(file)));
  const text = [...lines, ...added.map((file) => `${digestOf(file)}  ${basename(file)}`)].join('\n');
  writeFileSync(list, `${text}\n`);
  console.log(`${added.length} migrations are released now. Commit supabase/released.txt.`);
}
