// Runs the tests that need Node itself (the backend and its access rules): node scripts/run-tests.mjs [files or folders]
import { relative, resolve } from 'node:path';
import { bundle, filesBelow, root, run } from './lib/tools.mjs';

const asked = process.argv.slice(2);
const files = (asked.length ? asked : ['tests/backend', 'tests/rules'])
  .flatMap((path) => [...filesBelow(resolve(root, path))])
  .filter((path) => /\.(test|check)\.ts$/.test(path))
  .map((path) => relative(root, path));
if (files.length === 0) {
  console.error('No test files found.');
  process.exit(1);
}
const built = await bundle(files, 'tests');
process.exit(await run(process.execPath, ['--enable-source-maps', '--test', '--test-concurrency=4', ...built]));
