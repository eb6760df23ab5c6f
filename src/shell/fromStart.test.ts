import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';

const SRC = join(__dirname, '..');
const { isLazy } = require('../../scripts/lib/lazyModules.cjs') as { isLazy(file: string): boolean };
const fileOf = (name: string, from: string): string | undefined => {
  const path = name.startsWith('@/') ? join(SRC, name.slice(2)) : join(dirname(from), name);
  return ['.ts', '.tsx', '/index.ts'].map((ending) => path + ending).find(existsSync);
};

/**
 * All files that load together with `file`. Most modules load named imports only on first use: see `metro.config.js`.
 */
function loadedWith(file: string, all = new Set<string>()): Set<string> {
  if (all.has(file)) return all;
  all.add(file);
  const puts = isLazy(file) ? /^import ()'([^']+)'/gm : /^import (?!type )([^']*)'([^']+)'/gm;
  for (const [, , name = ''] of readFileSync(file, 'utf8').matchAll(puts)) {
    const next = /^(@\/|\.)/.test(name) && fileOf(name, file);
    if (next) loadedWith(next, all);
  }
  return all;
}

/** Whether the module deletes stored data of an account when that account leaves the device. */
const clearsData = (code: string) =>
  /^on(SignOut|ListsDropped|AccountGone)\.add\(/m.test(code) ||
  (/^onActiveUid\(/m.test(code) && code.includes('keyValue.removeItem('));

test('Every module that deletes data at sign-out is loaded when the app starts', () => {
  const loaded = loadedWith(join(SRC, 'shell/fromStart.ts'), loadedWith(join(SRC, 'shell/RootLayout.tsx')));
  const parts = readdirSync(SRC, { recursive: true, encoding: 'utf8' })
    .filter((name) => /(?<!\.test)\.tsx?$/.test(name))
    .map((name) => join(SRC, name))
    .filter((file) => clearsData(readFileSync(file, 'utf8')));
  expect(parts.length).toBeGreaterThan(10);
  expect(parts.filter((file) => !loaded.has(file))).toEqual([]);
});
