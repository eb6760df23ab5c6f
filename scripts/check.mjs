// Checks the types, including those of the database and of the routes, and in parallel what the linter and the other
// checks refuse.
import { bin, install, run } from './lib/tools.mjs';

await install();
const node = process.execPath;
const lint = run(node, [bin('biome'), 'check', '.', '--error-on-warnings']);
const others = ['layers', 'functions', 'migrations'].map((what) => run(node, [`scripts/check-${what}.mjs`]));
const database = await run(node, ['scripts/make-types.mjs']);
const types = await run(node, [bin('tsc'), '-p', '.']);
process.exit([database, types, await lint, ...(await Promise.all(others))].some(Boolean) ? 1 : 0);
