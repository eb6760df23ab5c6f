// Runs all of Ruzuvavi on one port: the backend, and the browser app that it serves.
import { createServer } from 'node:net';
import { join } from 'node:path';
import { buildApp, bundle, fail, install, root, run } from './lib/tools.mjs';

const port = Number(process.env.PORT ?? 8090);
const host = process.env.HOST ?? '127.0.0.1';
const data = process.env.DATA ?? join(root, '.data');

await new Promise((free) => {
  const probe = createServer();
  probe.once('error', (error) =>
    fail(
      error.code === 'EADDRINUSE'
        ? `Port ${port} is taken, perhaps by another Ruzuvavi. Choose another one: PORT=${port + 1} npm start`
        : `Port ${port} can't be used (${error.code}). Choose another one: PORT=8123 npm start`,
    ),
  );
  probe.listen(port, host, () => probe.close(free));
});
await install();
const app = await buildApp();
const [main] = await bundle(['backend/main.ts'], 'backend');

const child = run(process.execPath, [
  main,
  '--port',
  String(port),
  '--host',
  host,
  '--data',
  data,
  '--app',
  app,
  '--welcome',
  ...(process.env.SAMPLES === 'off' ? [] : ['--samples']),
]);
// Ctrl-C also reaches the backend, which ends by itself once its data are stored.
process.on('SIGINT', () => {});
process.exit(await child);
