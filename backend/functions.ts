import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { WebSocket } from 'ws';
import { type Context, json, type Service } from './http.ts';
import { root } from './root.ts';

type Fetch = (request: Request) => Promise<Response> | Response;

/** The hosted service gives a function this long. */
const TIME_MS = 150_000;

/** Bundles a function's sources; its packages are those of the repository. */
async function load(folder: string, name: string): Promise<Fetch> {
  const { outputFiles } = await build({
    entryPoints: [join(folder, name, 'index.ts')],
    bundle: true,
    write: false,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    sourcemap: 'inline',
    logLevel: 'silent',
  });
  const code = outputFiles[0]!.contents;
  const built = join(root, '.build', 'functions');
  const file = join(built, `${name}-${createHash('sha256').update(code).digest('hex').slice(0, 16)}.mjs`);
  if (!existsSync(file)) {
    mkdirSync(built, { recursive: true });
    // Whole or not at all: another backend may be reading it.
    writeFileSync(`${file}.${process.pid}`, code);
    renameSync(`${file}.${process.pid}`, file);
  }
  const { default: made } = (await import(pathToFileURL(file).href)) as { default: { fetch: Fetch } };
  return (request) => made.fetch(request);
}

/** Takes the functions' settings from the file beside them, but for those that the program was started with. */
export function readSettings(folder: string) {
  const file = join(folder, '.env');
  if (existsSync(file)) process.loadEnvFile(file);
}

/** What the hosted runtime gives to functions. There is one environment for the process, and so for one backend at a time. */
function setEnvironment({ keys, settings }: Context) {
  Object.assign(process.env, {
    SUPABASE_URL: settings.url,
    SUPABASE_SECRET_KEYS: JSON.stringify({ default: keys.secret }),
    SUPABASE_PUBLISHABLE_KEYS: JSON.stringify({ default: keys.publishable }),
  });
  // The client library needs it and Node 20 has none.
  globalThis.WebSocket ??= WebSocket as unknown as typeof globalThis.WebSocket;
}

/** Serves the functions of the project's folder, and runs those that the database asks for on the channel "functions". */
export function functionsIn(folder: string): Service {
  const loaded = new Map<string, Promise<Fetch>>();

  async function call(name: string, request: Request): Promise<Response> {
    if (!/^[a-z0-9][\w-]*$/i.test(name) || !existsSync(join(folder, name, 'index.ts'))) {
      return json(404, { code: 'NOT_FOUND', message: 'Requested function was not found' });
    }
    let timer: NodeJS.Timeout | undefined;
    const tooLate = new Promise<Response>((resolve) => {
      const answer = () => resolve(json(504, { code: 'IDLE_TIMEOUT', message: 'The function took too long' }));
      timer = setTimeout(answer, TIME_MS);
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
      setEnvironment(context);
      await context.db.listen('functions', (name) => {
        call(name, new Request(`${context.settings.url}/${name}`, { method: 'POST', body: '{}' }));
      });
      return undefined;
    },
  };
}
