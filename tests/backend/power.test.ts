import assert from 'node:assert/strict';
import { execFileSync, spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { createClient } from '@supabase/supabase-js';
import { startProgram } from './harness.ts';

/** An existing folder. Only the process below sees what is mounted here. */
const PLACE = '/mnt';
const [image, disk] = [join(PLACE, 'image'), join(PLACE, 'disk')];
const run = (command: string, ...args: string[]) => execFileSync(command, args, { stdio: 'pipe' });

const mount = () => run('mount', '-o', 'loop', image, disk);

/** A disk in memory, because a real one that others use can take seconds for each `fsync`. */
function openDisk() {
  run('mount', '-t', 'tmpfs', 'tmpfs', PLACE);
  mkdirSync(disk);
  run('truncate', '-s', '1G', image);
  run('mkfs.ext4', '-q', image);
  mount();
}

/** Shuts the file system down without writing what it still holds in memory (EXT4_IOC_SHUTDOWN, no flush). */
const cutPower = () =>
  run('perl', '-e', 'open(D, "<", shift) && ioctl(D, 0x8004587d, my $how = pack("L", 2)) or die $!', disk);

async function cutAndCompare() {
  const data = join(disk, 'data');
  const start = async () => {
    const program = await startProgram('--data', data);
    assert.ok(program.url, program.output());
    const { secret } = JSON.parse(readFileSync(join(data, 'keys.json'), 'utf8'));
    return { ...program, client: createClient(program.url, secret, { auth: { persistSession: false } }) };
  };
  const accounts: string[] = [];
  const photos = new Map<string, Buffer>();
  let server = await start();
  // First new data, then data that are in use again.
  for (const enough of [5, 10]) {
    const { auth, storage } = server.client;
    for (;;) {
      const name = `${accounts.length}`;
      const { error } = await auth.admin.createUser({ email: `${name}@example.com`, email_confirm: true });
      if (error) break;
      accounts.push(`${name}@example.com`);
      const photo = randomBytes(50_000);
      const stored = await storage.from('avatars').upload(`${name}.jpg`, photo, { contentType: 'image/jpeg' });
      if (stored.error) break;
      photos.set(`${name}.jpg`, photo);
      if (photos.size < enough) continue;
      cutPower();
      server.child.kill('SIGKILL');
    }
    await server.ended;
    run('umount', disk);
    mount();

    server = await start();
    const { data: found } = await server.client.auth.admin.listUsers({ perPage: 1000 });
    const emails = found.users.map(({ email }) => email);
    assert.deepEqual(
      accounts.filter((email) => !emails.includes(email)),
      [],
    );
    for (const [path, photo] of photos) {
      const { data: kept } = await server.client.storage.from('avatars').download(path);
      assert.ok(kept && photo.equals(Buffer.from(await kept.arrayBuffer())), path);
    }
  }
}

if (process.env.CUT_POWER) {
  // The other process has ended.
  process.stdin.on('end', () => process.exit(1)).resume();
  try {
    openDisk();
  } catch (error) {
    console.error(`${error}`);
    process.exit(77);
  }
  await cutAndCompare().then(
    () => process.exit(0),
    (error) => {
      console.error(error);
      process.exit(1);
    },
  );
} else {
  test('a power cut loses nothing that was acknowledged', async (t) => {
    // In namespaces of its own. When that process ends, Linux ends its children and removes the disk.
    const alone = ['--mount', '--pid', '--fork', '--kill-child', '--mount-proc'];
    const child = spawn('unshare', [...alone, process.execPath, fileURLToPath(import.meta.url)], {
      env: { ...process.env, CUT_POWER: '1', NODE_TEST_CONTEXT: undefined },
    });
    let output = '';
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (output += data));
    const code = await new Promise((resolve) => child.on('error', resolve).on('close', resolve));
    if (code === 77 || !output) t.skip(`LEFT OUT: this machine can't mount a disk for it. ${output}`);
    else assert.equal(code, 0, output);
  });
}
