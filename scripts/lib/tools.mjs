// Functions that the commands share. Imports only Node's own modules, because the packages may not be installed yet.
import { spawn, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { splitOffLaterScript } from './laterScript.mjs';
import { addScriptPolicy } from './scriptPolicy.mjs';

export const root = join(dirname(fileURLToPath(import.meta.url)), '..', '..');
/** Written by scripts/make-types.mjs. Contain only types, so they never change the built app. */
export const databaseTypes = join(root, 'src', 'foundation', 'database.ts');
export const routeTypes = join(root, 'src', 'foundation', 'routes.d.ts');
/** With more failed test files than this, none of them runs a second time. */
export const MAX_REPEATED_FILES = 8;
export const bin = (name) => join(root, 'node_modules', '.bin', name);

export function fail(text) {
  console.error(`\n${text}\n`);
  process.exit(1);
}

function needNode() {
  const [major, minor] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(
      `Ruzuvavi needs Node 22 or newer; this is ${process.version}. Get it from your system's packages or nodejs.org.`,
    );
  }
}

/** Runs a program with its output on the screen. Resolves to its exit code. */
export function run(command, args, options = {}) {
  return new Promise((resolve) => {
    const child = spawn(command, args, { cwd: root, stdio: 'inherit', ...options });
    child.on('error', (error) => {
      console.error(`${command}: ${error.message}`);
      resolve(127);
    });
    child.on('exit', (code, signal) => resolve(code ?? (signal ? 1 : 0)));
  });
}

/** Runs a program silently. Returns its exit code and its output. */
export function runSilently(command, args, options = {}) {
  const done = spawnSync(command, args, { cwd: root, encoding: 'utf8', ...options });
  return { code: done.status ?? 127, text: `${done.stdout ?? ''}${done.stderr ?? ''}`.trim() };
}

export const find = (...names) => names.find((name) => runSilently('sh', ['-c', `command -v ${name}`]).code === 0);

/** Installs the packages if the lock file has changed since the last time. */
export async function install() {
  needNode();
  const mark = join(root, 'node_modules', '.installed');
  const wanted = hashOf([join(root, 'package-lock.json')]);
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return;
  console.log('Installing packages (about a minute the first time) …');
  const done = runSilently('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  if (done.code !== 0) {
    const hint = /ENOSPC/.test(done.text) ? 'The disk is full: the packages take 1.2 GB.' : done.text.slice(-2000);
    fail(`The packages could not be installed.\n${hint}`);
  }
  writeFileSync(mark, wanted);
}

export function* filesBelow(path) {
  if (!existsSync(path)) return;
  if (!statSync(path).isDirectory()) {
    yield path;
    return;
  }
  for (const name of readdirSync(path).sort()) yield* filesBelow(join(path, name));
}

export function hashOf(paths) {
  const hash = createHash('sha256');
  for (const path of paths) {
    for (const file of filesBelow(path)) {
      if (file === databaseTypes || file === routeTypes) continue;
      hash.update(file.slice(root.length)).update('\0').update(readFileSync(file));
    }
  }
  return hash.digest('hex');
}

/** Bundles TypeScript for Node, without the packages. Resolves to the bundles' paths in the order of the entries. */
export async function bundle(entries, folder) {
  const { build } = await import('esbuild');
  const outdir = join(root, '.build', folder);
  mkdirSync(outdir, { recursive: true });
  await build({
    absWorkingDir: root,
    entryPoints: entries,
    outdir,
    outbase: root,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    sourcemap: 'inline',
    sourcesContent: false,
    outExtension: { '.js': '.mjs' },
    alias: { '@': join(root, 'src') },
    logLevel: 'warning',
  });
  return entries.map((entry) => join(outdir, entry.replace(/\.tsx?$/, '.mjs')));
}

const appSources = [
  'src',
  'modules',
  'assets',
  'public',
  'app.json',
  'app.config.js',
  'babel.config.js',
  'metro.config.js',
  'scripts/lib',
  'package-lock.json',
];

/** The folder of the built browser app. */
const appFolder = resolve(root, process.env.APP_FOLDER ?? 'dist/web');

/** The phone's script for tests and measurements. It signs in with a test code, as `npm start` allows. */
const PHONE_SETTINGS = { EXPO_PUBLIC_SUPABASE_URL: 'http://localhost:8090', EXPO_PUBLIC_TEST_CODE: '123456' };

/** Builds the app if its sources have changed. Skips the bytecode of the phone's scripts, which is much faster. */
export async function buildApp(platform = 'web') {
  const folder = platform === 'web' ? appFolder : join(dirname(appFolder), platform);
  const mark = `${folder}.hash`;
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'));
  const wanted = hashOf(appSources.map((name) => join(root, name))) + JSON.stringify(settings.sort());
  if (existsSync(folder) && existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return folder;
  console.log(platform === 'web' ? 'Building the app …' : `Building the app for ${platform} …`);
  const options = ['--platform', platform, '--output-dir', folder, ...(platform === 'web' ? [] : ['--no-bytecode'])];
  const done = runSilently('node', [bin('expo'), 'export', ...options], {
    env: { ...(platform === 'web' ? {} : PHONE_SETTINGS), ...process.env, CI: '1', EXPO_NO_TELEMETRY: '1' },
    maxBuffer: 64 << 20,
  });
  if (done.code !== 0)
    fail(/ENOSPC/.test(done.text) ? 'The disk is full; the app could not be built.' : done.text.slice(-4000));
  if (platform === 'web') {
    splitOffLaterScript(folder);
    await addScriptPolicy(folder, root);
  }
  writeFileSync(mark, wanted);
  return folder;
}
