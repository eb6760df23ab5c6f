// Takes the README's screenshots into assets/readme. Run it again when the app looks different:
// node scripts/make-pictures.mjs
import { buildApp, bundle, install, run } from './lib/tools.mjs';

await install();
await buildApp();
const [pictures] = await bundle(['e2e/pictures.ts'], 'pictures');
process.exit(await run(process.execPath, ['--enable-source-maps', pictures]));
