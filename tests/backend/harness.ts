import { spawn, spawnSync } from 'node:child_process';
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { build } from 'esbuild';
import { WebSocket } from 'ws';
import { root } from '../../backend/root.ts';
import { type Backend, type StartOptions, startBackend } from '../../backend/start.ts';

globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket;

export interface TestBackend extends Backend {
  /** A client with its own session: without an argument for a visitor, otherwise for an API key or access token. */
  client(keyOrToken?: string): SupabaseClient;
  /** URL of the PostgreSQL server, if there is one. */
  postgres?: string;
}

/**
 * Starts a temporary PostgreSQL server. It listens in its own folder, because another process may take a port that was
 * free a moment ago. Its superuser is not `postgres`, because that is the plain role that owns the tables.
 */
function startPostgres() {
  const versions = existsSync('/usr/lib/postgresql') ? readdirSync('/usr/lib/postgresql') : [];
  const version = versions.sort((a, b) => Number(a) - Number(b)).find((one) => Number(one) >= 15);
  if (!version)
    throw new Error('DATABASE=postgres needs PostgreSQL 15 or newer (on Debian: apt-get install postgresql)');
  const folder = mkdtempSync(join(tmpdir(), 'ruzuvavi-postgres-'));
  const user = process.getuid?.() === 0 ? userNamed('postgres') : undefined;
  if (user) chownSync(folder, user.uid, user.gid);
  const run = (program: string, ...args: string[]) => {
    const command = join('/usr/lib/postgresql', version, 'bin', program);
    const { status, stderr, stdout } = spawnSync(command, args, {
      ...user,
      cwd: folder,
      encoding: 'utf8',
      env: { ...process.env, LC_ALL: 'C.UTF-8' },
    });
    if (status !== 0) throw new Error(`${program}: ${stderr || stdout}`);
  };
  const data = join(folder, 'data');
  run('initdb', '-D', data, '-U', 'supabase_admin', '-A', 'trust', '-E', 'UTF8', '--no-sync');
  const settings = `-c listen_addresses= -c unix_socket_directories=${folder} -c fsync=off`;
  run('pg_ctl', '-D', data, '-w', '-l', join(folder, 'log'), '-o', settings, 'start');
  return {
    address: `postgres://supabase_admin@${encodeURIComponent(folder)}/postgres`,
    stop() {
      run('pg_ctl', '-D', data, '-m', 'immediate', 'stop');
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

/** PostgreSQL refuses to run as root, so this finds another user. */
function userNamed(name: string) {
  const id = (flag: string) => Number(spawnSync('id', [flag, name], { encoding: 'utf8' }).stdout);
  return { uid: id('-u'), gid: id('-g') };
}

/** A backend for one test file: embedded and in memory, or on a PostgreSQL server with `DATABASE=postgres`. */
export async function testBackend(options: StartOptions = {}): Promise<TestBackend> {
  const server = process.env.DATABASE === 'postgres' ? startPostgres() : undefined;
  try {
    const backend = await startBackend({ jobs: false, postgres: server?.address, ...options });
    return {
      ...backend,
      postgres: server?.address,
      client: (key = backend.keys.publishable) =>
        createClient(backend.url, key, { auth: { persistSession: false, autoRefreshToken: false } }),
      async close() {
        await backend.close();
        server?.stop();
      },
    };
  } catch (error) {
    server?.stop();
    throw error;
  }
}

/** Runs the backend as a separate process, as users do. Resolves when the backend is ready or has exited. */
export async function startProgram(...args: string[]) {
  const file = join(root, '.build', 'tests', `main-${process.pid}.mjs`);
  process.once('exit', () => rmSync(file, { force: true }));
  await build({
    entryPoints: [join(root, 'backend', 'main.ts')],
    outfile: file,
    bundle: true,
    platform: 'node',
    format: 'esm',
    packages: 'external',
    logLevel: 'warning',
  });
  const child = spawn(process.execPath, [file, '--port', '0', ...args], { stdio: ['ignore', 'pipe', 'pipe'] });
  let output = '';
  const ended = new Promise<number | null>((resolve) => child.on('exit', resolve));
  const url = await new Promise<string | undefined>((resolve) => {
    const hear = (data: Buffer) => {
      output += data;
      const found = /^ready (\S+)$/m.exec(output);
      if (found) resolve(found[1]);
    };
    child.stdout.on('data', hear);
    child.stderr.on('data', hear);
    ended.then(() => resolve(undefined));
  });
  return { url, child, ended, output: () => output };
}
