// Everything that must hold before a change lands. Each step can be run alone: npm test -- types jest backend rules walks
import { existsSync, readdirSync } from 'node:fs';
import { ask, bin, buildApp, fail, find, install, root, run } from './lib/tools.mjs';

const node = process.execPath;
const steps = {
  types: () => run(node, ['scripts/check.mjs']),
  jest: () => run(node, [bin('jest')]),
  backend: () => run(node, ['scripts/run-tests.mjs', 'tests/backend', 'tests/rules']),
  postgres: () =>
    run(node, ['scripts/run-tests.mjs', 'tests/rules'], { env: { ...process.env, DATABASE: 'postgres' } }),
  walks: async () => {
    await buildApp();
    return run(node, ['scripts/run-tests.mjs', 'tests/browser', 'e2e']);
  },
};
const asked = process.argv.slice(2);
const unknown = asked.find((name) => !(name in steps));
if (unknown) fail(`There is no step "${unknown}". The steps are: ${Object.keys(steps).join(', ')}`);
const chosen = asked.length ? asked : Object.keys(steps);

await install();
if (chosen.includes('walks'))
  needs('Chromium', () => find('chromium', 'chromium-browser', 'google-chrome'), 'chromium');
if (chosen.includes('postgres')) {
  const folder = '/usr/lib/postgresql';
  needs(
    'PostgreSQL 15 or newer',
    () => find('postgres') || (existsSync(folder) && readdirSync(folder).some((version) => Number(version) >= 15)),
    'postgresql',
  );
}

const results = [];
for (const name of chosen) {
  console.log(`\n── ${name} ${'─'.repeat(100 - name.length)}`);
  const started = Date.now();
  const code = await steps[name]();
  results.push({ name, ok: code === 0, seconds: Math.round((Date.now() - started) / 1000) });
}
console.log(`\n${'─'.repeat(104)}`);
for (const { name, ok, seconds } of results) console.log(`${ok ? '✓' : '✗'} ${name} (${seconds} s)`);
const failed = results.filter((result) => !result.ok).length;
console.log(`\nsteps: ${results.length - failed} passed, ${failed} failed`);
process.exit(failed ? 1 : 0);

function needs(what, present, packageName) {
  if (present()) return;
  const admin = process.getuid?.() === 0;
  if (admin && find('apt-get')) {
    console.log(`Installing ${what} …`);
    ask('apt-get', ['update']);
    ask('apt-get', ['install', '-y', packageName], { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } });
    if (present()) return;
  }
  fail(
    `These tests need ${what}. Install it (on Debian: sudo apt-get install ${packageName}) and try again in ${root}.`,
  );
}
