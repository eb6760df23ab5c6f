import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'node:test';
import { createClient } from '@supabase/supabase-js';
import { startProgram } from './harness.ts';

const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-power-'));
const [image, disk] = [join(folder, 'image'), join(folder, 'disk')];
const run = (command: string, ...args: string[]) => execFileSync(command, args, { stdio: 'pipe' });

/** A disk of its own, in a file. Needs root and a loop device, which most containers lack. */
function openDisk() {
  mkdirSync(disk);
  run('truncate', '-s', '1G', image);
  run('mkfs.ext4', '-q', image);
  run('mount', '-o', 'loop', image, disk);
}

/** Shuts the file system down without writing what it still holds in memory (EXT4_IOC_SHUTDOWN, no flush). */
const cutPower = () =>
  run('perl', '-e', 'open(D, "<", shift) && ioctl(D, 0x8004587d, my $how = pack("L", 2)) or die $!', disk);

test('a power cut loses nothing that was acknowledged', async (t) => {
  try {
    openDisk();
  } catch (error) {
    rmSync(folder, { recursive: true });
    t.skip(`LEFT OUT: this machine can't mount a disk for it. ${error}`);
    return;
  }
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
  try {
    // First new data, then data that are in use again.
    for (const enough of [20, 40]) {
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
      run('mount', '-o', 'loop', image, disk);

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
  } finally {
    server.child.kill('SIGKILL');
    await server.ended;
    run('umount', disk);
    rmSync(folder, { recursive: true });
  }
});
