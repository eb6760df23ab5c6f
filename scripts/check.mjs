// Checks the types, including those of the database, and runs the linter in parallel.
import { bin, install, run } from './lib/tools.mjs';

await install();
const node = process.execPath;
const lint = run(node, [bin('biome'), 'check', '.', '--diagnostic-level=error']);
const database = await run(node, ['scripts/make-types.mjs']);
const types = await run(node, [bin('tsc'), '-p', '.']);
process.exit(database || types || (await lint) ? 1 : 0);
