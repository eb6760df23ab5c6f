import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { WebSocket } from 'ws';
import { bundleFunction } from './functionBundle.ts';
import { type Context, json, type Service } from './http.ts';
import { root } from './root.ts';

type Fetch = (request: Request) => Promise<Response> | Response;

/** Time limit of a function, as on the hosted service. */
const TIMEOUT_MS = 150_000;

/** How long a stopping backend waits for work that functions do after their answer. All of it can be repeated. */
const STOP_MS = 10_000;

async function load(folder: string, name: string): Promise<Fetch> {
  const code = await bundleFunction(folder, name);
  const built = join(root, '.build', 'functions');
  const file = join(built, `${name}-${createHash('sha256').update(code).digest('hex').slice(0, 16)}.mjs`);
  if (!existsSync(file)) {
    mkdirSync(built, { recursive: true });
    // The file is renamed into place when it is complete, because another backend may be reading it.
    writeFileSync(`${file}.${process.pid}`, code);
    renameSync(`${file}.${process.pid}`, file);
  }
  const { default: made } = (await import(pathToFileURL(file).href)) as { default: { fetch: Fetch } };
  return (request) => made.fetch(request);
}

/** Loads the functions' settings from the .env file in their folder. Existing environment variables take precedence. */
export function readSettings(folder: string) {
  const file = join(folder, '.env');
  if (existsSync(file)) process.loadEnvFile(file);
}

/**
 * Sets the globals and environment variables that the hosted runtime provides. They apply to the whole process, so only
 * one backend at a time can serve functions.
 */
function setEnvironment({ keys, settings }: Context, waitUntil: (work: Promise<unknown>) => void) {
  Object.assign(globalThis, { EdgeRuntime: { waitUntil } });
  Object.assign(process.env, {
    SUPABASE_URL: settings.url,
    SUPABASE_SECRET_KEYS: JSON.stringify({ default: keys.secret }),
    SUPABASE_PUBLISHABLE_KEYS: JSON.stringify({ default: keys.publishable }),
  });
  // The client library needs a global WebSocket, which Node 20 does not have.
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket;
}

/** Serves the project's functions, and runs those that the database requests on the channel "functions". */
export function functionsIn(folder: string): Service {
  const loaded = new Map<string, Promise<Fetch>>();
  const unfinished = new Set<Promise<unknown>>();

  const waitUntil = (work: Promise<unknown>) => {
    const done = work
      .catch((error) => console.error('A function failed after its answer:', error))
      .finally(() => unfinished.delete(done));
    unfinished.add(done);
  };

  async function finishWork() {
    const end = Date.now() + STOP_MS;
    while (unfinished.size > 0 && Date.now() < end) await new Promise((go) => setTimeout(go, 20));
  }

  async function call(name: string, request: Request): Promise<Response> {
    if (!/^[a-z0-9][\w-]*$/i.test(name) || !existsSync(join(folder, name, 'index.ts'))) {
      return json(404, { code: 'NOT_FOUND', message: 'Requested function was not found' });
    }
    let timer: NodeJS.Timeout | undefined;
    const tooLate = new Promise<Response>((resolve) => {
      const answer = () => resolve(json(504, { code: 'IDLE_TIMEOUT', message: 'The function took too long' }));
      timer = setTimeout(answer, TIMEOUT_MS);
    });
    try {
      const fetch = loaded.get(name) ?? load(folder, name);
      loaded.set(name, fetch);
      return await Promise.race([(await fetch)(request), tooLate]);
    } catch (error) {
      console.error(`The function ${name} failed:`, error);
      return json(500, { code: 'WORKER_ERROR', message: 'Function exited due to an error (please check logs)' });
    } finally {
      clearTimeout(timer);
    }
  }

  const handle = (request: Request, _context: Context, { name, rest }: Record<string, string>) => {
    const url = new URL(request.url);
    url.pathname = `/${name}${rest ? `/${rest}` : ''}`;
    return call(name!, new Request(url, request));
  };
  return {
    routes: [
      { method: '*', path: '/functions/v1/:name', handle },
      { method: '*', path: '/functions/v1/:name/*rest', handle },
    ],
    async start(context) {
      setEnvironment(context, waitUntil);
      await context.db.listen('functions', (name) => {
        waitUntil(call(name, new Request(`${context.settings.url}/${name}`, { method: 'POST', body: '{}' })));
      });
      return finishWork;
    },
  };
}
