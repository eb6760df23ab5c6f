// Checks that no SQL was changed after people's databases have run it. `supabase db push` compares only the files'
// names, so a change would never reach a hosted one; the embedded one refuses data that were made by other SQL. With
// `--released`, adds all present files to the list.
import { createHash } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { fail, filesBelow, root } from './lib/tools.mjs';

const list = join(root, 'supabase', 'released.txt');
const system = join(root, 'backend', 'db', 'system.sql');
const files = new Map(
  [system, ...filesBelow(join(root, 'supabase', 'migrations'))]
    .filter((file) => file.endsWith('.sql'))
    .map((file) => [basename(file), file]),
);
const digestOf = (file) => createHash('sha256').update(readFileSync(file)).digest('hex');
const lines = readFileSync(list, 'utf8').trim().split('\n');
const released = new Map(lines.filter((line) => !line.startsWith('#')).map((line) => line.split('  ').reverse()));

const changed = [...released].filter(([name, digest]) => !files.has(name) || digestOf(files.get(name)) !== digest);
if (changed.length) {
  const names = changed.map(([name]) => name).join(', ');
  fail(
    `People's database has run ${names} already. Put it back as it was, and write the change as a new migration: ` +
      'see "Once it is live" in docs/go-live.md.',
  );
}
if (process.argv.includes('--released')) {
  const added = [...files].filter(([name]) => !released.has(name));
  const text = [...lines, ...added.map(([name, file]) => `${digestOf(file)}  ${name}`)].join('\n');
  writeFileSync(list, `${text}\n`);
  console.log(`Released now: ${added.length} more files. Commit supabase/released.txt.`);
}
