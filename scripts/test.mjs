// All checks that must pass before a merge. Each step can run alone: npm test -- types jest backend postgres phone walks
import { spawn } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { bin, buildApp, fail, find, install, MAX_REPEATED_FILES, root, runSilently } from './lib/tools.mjs';

const node = process.execPath;

/** Runs the commands in sequence until one fails. Resolves to the exit code and the output. */
async function runAll(...commands) {
  let text = '';
  for (const [args, env] of commands) {
    const child = spawn(node, args, { cwd: root, env: { ...process.env, ...env }, stdio: ['ignore', 'pipe', 'pipe'] });
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (data) => (text += data));
    const code = await new Promise((resolve) => child.on('close', (code, signal) => resolve(code ?? (signal ? 1 : 0))));
    if (code !== 0) return { code, text };
  }
  return { code: 0, text };
}

/** A few failed files run once more, by themselves, because a busy machine can make them late. The output names them. */
async function jest() {
  const first = await runAll([[bin('jest')]]);
  const names = [...first.text.matchAll(/^FAIL .*?(\S+\.test\.tsx?)/gm)].map(([, file]) => file);
  const failed = [...new Set(names)];
  if (first.code === 0 || failed.length === 0 || failed.length > MAX_REPEATED_FILES) return first;
  const again = await runAll([[bin('jest'), '--runInBand', '--runTestsByPath', ...failed]]);
  const result = again.code === 0 ? `\n── passed only the second time: ${failed.join(', ')}` : '';
  return { code: again.code, text: `${first.text}\n── once more, by themselves\n${again.text}${result}` };
}

const steps = {
  types: () => runAll([['scripts/check.mjs']]),
  jest,
  backend: () => runAll([['scripts/run-tests.mjs', 'tests/backend', 'tests/rules']]),
  postgres: () => runAll([['scripts/run-tests.mjs', 'tests/rules'], { DATABASE: 'postgres' }]),
  phone: () => runAll([['scripts/run-tests.mjs', 'tests/phone']]),
  walks: () => runAll([['scripts/run-tests.mjs', 'tests/browser', 'tests/rooms', 'e2e', '--again']]),
};

/**
 * The steps of one line run in parallel. The other lines need the whole processor, like the phones that they imitate.
 */
const LINES = [['types'], ['jest'], ['backend', 'postgres'], ['phone'], ['walks']];

const asked = process.argv.slice(2);
const unknown = asked.find((name) => !(name in steps));
if (unknown) fail(`There is no step "${unknown}". The steps are: ${Object.keys(steps).join(', ')}`);
const chosen = asked.length ? asked : Object.keys(steps);

await install();
if (chosen.includes('walks')) {
  needs('Chromium', () => find('chromium', 'chromium-browser', 'google-chrome'), 'chromium');
  needs('Firefox', () => find('firefox-esr'), 'firefox-esr');
}
if (chosen.includes('postgres')) {
  const folder = '/usr/lib/postgresql';
  needs(
    'PostgreSQL 15 or newer',
    () => find('postgres') || (existsSync(folder) && readdirSync(folder).some((version) => Number(version) >= 15)),
    'postgresql',
  );
}

const results = [];
for (const line of LINES) {
  const names = line.filter((name) => chosen.includes(name));
  if (names.includes('phone')) await buildApp('android');
  if (names.includes('walks')) await buildApp();
  await Promise.all(
    names.map(async (name) => {
      const started = Date.now();
      const { code, text } = await steps[name]();
      const seconds = Math.round((Date.now() - started) / 1000);
      console.log(`\n── ${name} (${seconds} s) ${'─'.repeat(90 - name.length)}\n${text}`);
      const [unsteady = ''] = /passed only the second time: .+/.exec(text) ?? [];
      results.push({ name, ok: code === 0, seconds, unsteady });
    }),
  );
}
console.log(`\n${'─'.repeat(104)}`);
for (const { name, ok, seconds, unsteady } of results)
  console.log(`${ok ? '✓' : '✗'} ${name} (${seconds} s)${unsteady && `, but these ${unsteady}`}`);
const failed = results.filter((result) => !result.ok).length;
console.log(`\nsteps: ${results.length - failed} passed, ${failed} failed`);
process.exit(failed ? 1 : 0);

function needs(what, present, packageName) {
  if (present()) return;
  const admin = process.getuid?.() === 0;
  if (admin && find('apt-get')) {
    console.log(`Installing ${what} …`);
    runSilently('apt-get', ['update']);
    runSilently('apt-get', ['install', '-y', packageName], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    });
    if (present()) return;
  }
  fail(
    `These tests need ${what}. Install it (on Debian: sudo apt-get install ${packageName}) and try again in ${root}.`,
  );
}
