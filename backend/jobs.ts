import { isDue } from './cron.ts';
import type { Database, Row } from './db/types.ts';

interface Job {
  jobid: number;
  schedule: string;
  command: string;
  jobname: string | null;
}

/** Bytes of write-ahead log between two checkpoints. */
const MAX_LOG = 64 << 20;

/** Runs the cron jobs that migrations scheduled, and maintains the database. Returns a function that stops both. */
export function runJobs(db: Database): () => Promise<void> {
  let jobs: Job[] | undefined;
  // Skips the current minute, so that its jobs do not run twice after a restart.
  let minute = Math.floor(Date.now() / 60_000);
  let seconds = 0;

  async function run({ jobid, jobname, command }: Job) {
    try {
      await db.asOwner(command);
    } catch (error) {
      console.error(`The job ${jobname ?? jobid} failed: ${(error as Error).message}`);
    }
  }

  async function tick() {
    const now = new Date();
    const isNewMinute = Math.floor(now.getTime() / 60_000) !== minute;
    if (isNewMinute || !jobs) {
      minute = Math.floor(now.getTime() / 60_000);
      jobs = await db.system<Job & Row>('select * from cron.job where active order by jobid');
    }
    seconds++;
    for (const job of jobs) {
      const every = /^([1-9]|[1-5]\d) seconds?$/.exec(job.schedule)?.[1];
      if (every ? seconds % Number(every) === 0 : isNewMinute && isDue(job.schedule, now)) await run(job);
    }
    if (isNewMinute) {
      await vacuumTables(db);
      await shortenLog(db);
    }
  }

  let running: Promise<void> | undefined;
  const start = (work: () => Promise<void>) => {
    running ??= work()
      .catch((error) => console.error(`Timed jobs: ${error.message}`))
      .finally(() => {
        running = undefined;
      });
  };
  start(() => vacuumTables(db));
  const timer = setInterval(() => start(tick), 1000);
  return async () => {
    clearInterval(timer);
    await running;
  };
}

/**
 * Without statistics Postgres chooses slow plans, and without a vacuum replaced rows take up space. The counters of
 * changed rows are lost when the process ends, so this includes tables that have grown since their last statistics.
 */
async function vacuumTables(db: Database) {
  const changed = await db.system<{ name: string }>(`
    select c.oid::regclass::text as name from pg_stat_user_tables s join pg_class c on c.oid = s.relid
    where n_mod_since_analyze > 50 + n_live_tup / 10 or n_dead_tup > 200 + n_live_tup / 5
      or pg_relation_size(c.oid) / 8192 > greatest(c.relpages, 0) * 1.3 + case when c.reltuples < 0 then 0 else 5 end`);
  for (const { name } of changed) await db.system(`vacuum (analyze) ${name}`);
}

/**
 * The embedded Postgres makes no checkpoint while it runs, and keeps the whole write-ahead log since the last one. Each
 * checkpoint makes the next changes slower, so that there are only as many as needed.
 */
async function shortenLog(db: Database) {
  const [log] = await db.system<{ size: number }>(
    'select pg_wal_lsn_diff(pg_current_wal_insert_lsn(), redo_lsn) as size from pg_control_checkpoint()',
  );
  if (log && log.size > MAX_LOG) await db.system('checkpoint');
}
