// Measures the app and its backend. Each part can be run alone: npm run bench -- start chat
import { buildApp, bundle, install, run } from './lib/tools.mjs';

const asked = process.argv.slice(2);
await install();
await buildApp();
if (!asked.length || asked.includes('sizes')) await buildApp('android');
const [main] = await bundle(['bench/main.ts', 'bench/postgres.ts', 'backend/main.ts'], 'bench');
process.exit(await run(process.execPath, ['--enable-source-maps', '--no-warnings', main, ...asked]));
