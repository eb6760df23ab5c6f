/** Runs the backend with a PostgreSQL server in a separate process, so that the clients don't share its CPU time. */
import { testBackend } from '../tests/backend/harness.ts';

process.env.DATABASE = 'postgres';
const backend = await testBackend();
process.on('SIGTERM', async () => {
  await backend.close();
  process.exit(0);
});
console.log(`ready ${backend.url}`);
