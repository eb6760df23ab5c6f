// Types and lint, side by side.
import { bin, install, run } from './lib/tools.mjs';

await install();
const codes = await Promise.all([
  run(process.execPath, [bin('tsc'), '-p', '.']),
  run(process.execPath, [bin('biome'), 'check', '.', '--diagnostic-level=error']),
]);
process.exit(codes.some(Boolean) ? 1 : 0);
