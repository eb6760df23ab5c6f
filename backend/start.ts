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
  /** 0, as unless told otherwise, takes any free port. */
  port?: number;
  /** Only this machine can reach it unless told otherwise. */
  host?: string;
  /** Where everything is kept; without it the data end with the process. */
  data?: string;
  /** A PostgreSQL server in place of the embedded one, for tests: its address as a superuser other than `postgres`. */
  postgres?: string;
  /** The built app, served beside the backend. */
  app?: string;
  migrations?: string;
  functions?: string;
  /** Timed jobs run; on unless told otherwise. */
  jobs?: boolean;
  /** Data that were made by migrations edited since are put aside, and new ones begun. */
  fresh?: boolean;
  /** People can make accounts without a code by SMS: the only way in without a provider. */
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
    const aside = join(folder, 'before');
    rmSync(aside, { recursive: true, force: true });
    mkdirSync(aside);
    for (const name of ['db', 'files']) {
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
    // After the functions, whose settings may name another service for calls.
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
