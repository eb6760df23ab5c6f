/**
 * Browser only. The build splits the app (see `scripts/lib/laterScript.mjs`): the entry script renders the first
 * screen, the later script holds all other shared code, and each feature has its own script, which `import()` loads.
 */

import { tabMemory } from './tabMemory';

const run = (how: Partial<HTMLScriptElement>) =>
  document.head.appendChild(Object.assign(document.createElement('script'), how));

const RETRY_MS = 2000;
/** Mobile networks lose connections without an error. */
const MAX_ANSWER_WAIT_MS = 10_000;
/** A running download may pause for longer, for example in a tunnel. */
const MAX_PAUSE_MS = 30_000;
/** A busy or hidden page may never become idle. */
const MAX_IDLE_WAIT_MS = 500;
/** Remembers in this tab that a start failed without the later script. */
const FAILED = 'ruzuvavi.startFailed';

/** The development server delivers a single bundle and names no later script. */
const src = document.querySelector<HTMLLinkElement>('link#later')?.href;
let isLoaded = !src;
let file: string | undefined;
let loading: Promise<void> | undefined;
let running: Promise<void> | undefined;
const waiting = new Set<() => void>();

function done() {
  isLoaded = true;
  Object.assign(globalThis, { nativeRequire: undefined });
  if (file) URL.revokeObjectURL(file);
  // Runs in its own task, because this function may be called inside a `require`.
  setTimeout(() => {
    for (const start of waiting) {
      try {
        start();
      } catch (error) {
        reportError(error);
      }
    }
    waiting.clear();
  });
}

/** Reloads the page if the server has a newer build, which no longer contains the script files of this one. */
async function lookForNewBuild(): Promise<void> {
  const entry = document.querySelector('script[src*="/entry-"]')?.getAttribute('src');
  if (!entry || !src) return;
  const page = await fetch('/', { cache: 'no-store' }).catch(() => null);
  const text = page?.ok ? await page.text() : undefined;
  // Without an entry script it is the page of a captive portal.
  if (!text?.includes('/entry-') || [entry, new URL(src).pathname].every((path) => text.includes(path))) return;
  // Otherwise the service worker would open the old page again.
  for (const name of (await globalThis.caches?.keys()) ?? []) await caches.delete(name);
  location.reload();
}

/** May take any time, as long as something arrives. */
async function download(path: string): Promise<Response> {
  const lost = new AbortController();
  const within = <T>(ms: number, step: Promise<T>): Promise<T> => {
    const timer = setTimeout(() => lost.abort(), ms);
    return step.finally(() => clearTimeout(timer));
  };
  const answer = await within(MAX_ANSWER_WAIT_MS, fetch(path, { signal: lost.signal }));
  const reader = answer.body!.getReader();
  const parts: BlobPart[] = [];
  for (;;) {
    const { done, value } = await within(MAX_PAUSE_MS, reader.read());
    if (done) return new Response(new Blob(parts), answer);
    parts.push(value);
  }
}

/** Retries until the network answers. */
async function fetchLater(): Promise<void> {
  for (;;) {
    try {
      const answer =
        (await globalThis.caches?.match(src!, { ignoreVary: true }).catch(() => {})) ?? (await download(src!));
      if (answer.ok && answer.headers.get('content-type')?.includes('javascript')) {
        file = URL.createObjectURL(await answer.blob());
        return;
      }
      await lookForNewBuild();
    } catch {}
    await new Promise((again) => setTimeout(again, RETRY_MS));
  }
}

/**
 * Loads the later script by its URL, because the browser caches compiled code by URL. Callers share one script element:
 * the browser would compile each of them.
 */
function loadLater(): Promise<void> {
  if (isLoaded) return Promise.resolve();
  running ??= new Promise((read) => {
    const onload = () => {
      done();
      read();
    };
    const onerror = () => {
      running = undefined;
      loadNow();
      read();
    };
    run({ src, onload, onerror });
  });
  return running;
}

/**
 * Fails without a network. With the browser's own cache turned off, synchronous requests also bypass the service worker,
 * and a server with a newer build lacks the file. Modules and renders that have failed can't be repeated, so the page
 * reloads as soon as it has the script.
 */
function loadNow(): void {
  if (isLoaded) return;
  try {
    const reading = new XMLHttpRequest();
    reading.open('GET', file ?? src!, false);
    reading.send();
    const isScript = reading.getResponseHeader('content-type')?.includes('javascript');
    if ((reading.status && reading.status !== 200) || !isScript)
      throw new Error('The rest of the app could not be loaded');
    run({ text: reading.responseText }).remove();
  } catch (error) {
    tabMemory.write(FAILED, '1');
    scripts.fetch();
    loading!.then(() => location.reload());
    throw error;
  }
  done();
}

// The bundler calls `nativeRequire` for a module that it does not know. Here that means that code needs the later script
// before it has run, so this loads the script synchronously.
if (src) Object.assign(globalThis, { nativeRequire: loadNow });

/** Whether the rest of the app can run without waiting for the network. */
export const isDownloaded = (): boolean => isLoaded || !!file;

export const scripts = {
  fetch(): void {
    loading ??= isLoaded ? Promise.resolve() : fetchLater();
  },
  /** After a failed start, the next one in this tab has the script before it renders. */
  async fetchAfterFailure(): Promise<void> {
    if (!tabMemory.read(FAILED)) return;
    scripts.fetch();
    await loading;
  },
  isLoaded: (): boolean => isLoaded,
  loadWhenIdle(): void {
    scripts.fetch();
    loading!.then(() => (globalThis.requestIdleCallback ?? setTimeout)(loadLater, { timeout: MAX_IDLE_WAIT_MS }));
  },
  whenLoaded(start: () => unknown): () => void {
    let stop: unknown;
    const run = () => {
      stop = start();
    };
    // Keeps the order of the calls.
    if (isLoaded && !waiting.size) run();
    else waiting.add(run);
    return () => {
      waiting.delete(run);
      if (typeof stop === 'function') stop();
    };
  },
  async ready(): Promise<void> {
    scripts.fetch();
    await loading;
    await loadLater();
  },
  lookForNewBuild,
};
