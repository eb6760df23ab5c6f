// Runs tests that need Node itself (the backend, its access rules): node scripts/run-tests.mjs [files or folders]
// With --again, a few failed files run once more, one at a time, because several browsers at once can starve each
// other. The output names the files that passed only then.
import { spawn } from 'node:child_process';
import { relative, resolve } from 'node:path';
import { bundle, filesBelow, MAX_REPEATED_FILES, root } from './lib/tools.mjs';

const asked = process.argv.slice(2).filter((path) => path !== '--again');
const mayRepeat = process.argv.includes('--again');
const files = (asked.length ? asked : ['tests/backend', 'tests/rules'])
  .flatMap((path) => [...filesBelow(resolve(root, path))])
  .filter((path) => /\.(test|check)\.ts$/.test(path))
  .map((path) => relative(root, path));
if (files.length === 0) {
  console.error('No test files found.');
  process.exit(1);
}

async function test(files, atOnce) {
  const built = await bundle(files, 'tests');
  const args = ['--enable-source-maps', '--test', `--test-concurrency=${atOnce}`, ...built];
  const child = spawn(process.execPath, args, { cwd: root, stdio: ['inherit', 'pipe', 'inherit'] });
  let text = '';
  child.stdout.on('data', (data) => {
    process.stdout.write(data);
    text += data;
  });
  const code = await new Promise((end) => child.on('close', (code) => end(code ?? 1)));
  const failures = text.split(/^\s*(?=(?:not )?ok \d)/m).filter((result) => result.startsWith('not ok'));
  return {
    code,
    failed: files.filter((file) => failures.some((failure) => failure.includes(`${resolve(root, file)}:`))),
  };
}

let { code, failed } = await test(files, 4);
if (code !== 0 && mayRepeat && failed.length > 0 && failed.length <= MAX_REPEATED_FILES) {
  console.log(`\n── once more, by themselves: ${failed.join(', ')}`);
  ({ code } = await test(failed, 1));
  if (code === 0) console.log(`── passed only the second time: ${failed.join(', ')}`);
}
process.exit(code);
