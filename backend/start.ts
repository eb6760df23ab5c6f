import { existsSync, mkdirSync, mkdtempSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { auth } from './auth/index.ts';
import { EditedMigration } from './db/migrate.ts';
import { openDatabase } from './db/open.ts';
import type { Database } from './db/types.ts';
import { functionsIn } from './functions.ts';
import type { Context, Service } from './http.ts';
import { runJobs } from './jobs.ts';
import { type Keys, openKeys } from './keys.ts';
import { realtime } from './realtime/index.ts';
import { rest } from './rest/index.ts';
import { roomsAt } from './rooms/index.ts';
import { root } from './root.ts';
import { listen } from './server.ts';
import { siteIn } from './site.ts';
import { storage } from './storage/index.ts';

export interface StartOptions {
  /** 0, the default, picks any free port. */
  port?: number;
  /** By default only this machine can connect. */
  host?: string;
  /** The data folder. Without it, all data is deleted when the process ends. */
  data?: string;
  /**
   * URL of a PostgreSQL server to use instead of the embedded one, for tests. Its user must be a superuser other than
   * `postgres`.
   */
  postgres?: string;
  /** Folder of the built app, which is served together with the backend. */
  app?: string;
  migrations?: string;
  functions?: string;
  /** Whether cron jobs run. Defaults to true. */
  jobs?: boolean;
  /** If migrations were edited since the data was created, puts the data aside and starts with a new database. */
  fresh?: boolean;
  /** Lets people create accounts without an SMS code. Without an SMS provider, there is no other way to sign up. */
  testMode?: boolean;
}

export interface Backend {
  url: string;
  keys: Keys;
  db: Database;
  close(): Promise<void>;
}

async function open(folder: string, { data, postgres, migrations, fresh }: StartOptions): Promise<Database> {
  const options = { folder: data && join(folder, 'db'), postgres, migrations };
  try {
    return await openDatabase(options);
  } catch (error) {
    if (!(error instanceof EditedMigration && fresh && data)) throw error;
    let count = 1;
    while (existsSync(join(folder, `before-${count}`))) count++;
    const aside = join(folder, `before-${count}`);
    mkdirSync(aside);
    // The database goes last: beside a new one, a start would delete the files.
    for (const name of ['files', 'db']) {
      if (existsSync(join(folder, name))) renameSync(join(folder, name), join(aside, name));
    }
    console.log(`The database's migrations were edited: it begins anew. The old data are in ${aside}`);
    return openDatabase(options);
  }
}

/** Starts the whole backend in this process. */
export async function startBackend(options: StartOptions = {}): Promise<Backend> {
  const folder = options.data ? resolve(options.data) : mkdtempSync(join(tmpdir(), 'ruzuvavi-'));
  const services: Service[] = [
    rest,
    auth,
    storage,
    realtime,
    functionsIn(options.functions ?? join(root, 'supabase', 'functions')),
    // Comes after the functions, because their settings may name an external service for calls.
    roomsAt(options.host ?? '127.0.0.1'),
  ];
  const ends: (() => unknown)[] = [];
  const end = async () => {
    for (const one of ends.reverse()) await one();
  };
  let ready!: (context: Context) => void;
  const context = new Promise<Context>((resolve) => {
    ready = resolve;
  });
  try {
    if (!options.data) ends.push(() => rmSync(folder, { recursive: true, force: true }));
    const server = await listen(services, context, {
      host: options.host ?? '127.0.0.1',
      port: options.port ?? 0,
      otherwise: options.app ? siteIn(options.app) : undefined,
    });
    let closeDatabase = () => Promise.resolve();
    ends.push(() => closeDatabase());
    ends.push(() => server.close());
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const db = await open(folder, options);
    closeDatabase = () => db.close();
    const keys = openKeys(options.data && folder);
    const settings = { url: server.url, folder, signUpClosed: options.testMode === false };
    const made = { db, keys, settings };
    for (const service of services) {
      const stop = await service.start?.(made);
      if (stop) ends.push(stop);
    }
    if (options.jobs !== false) ends.push(runJobs(db));
    ready(made);
    return { url: server.url, keys, db, close: end };
  } catch (error) {
    await end();
    throw error;
  }
}
