/** A backend on a PostgreSQL server of its own, as a program: its clients must not take its processor time. */
import { testBackend } from '../tests/backend/harness.ts';

process.env.DATABASE = 'postgres';
const backend = await testBackend();
process.on('SIGTERM', async () => {
  await backend.close();
  process.exit(0);
});
console.log(`ready ${backend.url}`);
