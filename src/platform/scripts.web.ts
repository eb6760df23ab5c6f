/**
 * Browser only. The build splits the app (see `scripts/lib/laterScript.mjs`): the entry script renders the first
 * screen, the later script holds all other shared code, and each feature has its own script, which `import()` loads.
 */

const run = (how: Partial<HTMLScriptElement>) =>
  document.head.appendChild(Object.assign(document.createElement('script'), how));

const RETRY_MS = 2000;
/** Mobile networks lose connections without an error. */
const MAX_ANSWER_WAIT_MS = 10_000;
/** A running download may pause for longer, for example in a tunnel. */
const MAX_PAUSE_MS = 30_000;
/** A busy or hidden page may never become idle. */
const MAX_IDLE_WAIT_MS = 500;

/** What can be pressed, except the choice of the language, which needs no later script. */
const CONTROL = '[tabindex="0"]:not([role=radio])';
const WAITING: KeyframeAnimationOptions = { delay: 300, duration: 600, direction: 'alternate', iterations: Infinity };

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

function loadNow(): void {
  if (isLoaded) return;
  const reading = new XMLHttpRequest();
  reading.open('GET', file ?? src!, false);
  reading.send();
  const isScript = reading.getResponseHeader('content-type')?.includes('javascript');
  if ((reading.status && reading.status !== 200) || !isScript)
    throw new Error('The rest of the app could not be loaded');
  run({ text: reading.responseText }).remove();
  done();
}

if (src) {
  // The bundler calls `nativeRequire` for a module that it does not know. Here that means that code needs the later
  // script before it has run, so this loads the script synchronously.
  Object.assign(globalThis, { nativeRequire: loadNow });
  // Most controls need it too. While it downloads, that would freeze the page, so the last one used waits instead.
  let stop = () => {};
  const hold = (event: Event) => {
    const control = (event.target as Element).closest?.<HTMLElement>(CONTROL);
    if (isLoaded || file || !control) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    scripts.ready();
    stop();
    const sign = control.animate({ opacity: 0.4 }, WAITING);
    const forget = scripts.whenLoaded(() => {
      sign.cancel();
      control.click();
    });
    stop = () => {
      sign.cancel();
      forget();
    };
  };
  addEventListener('click', hold, true);
  addEventListener('keydown', (event) => (event.key === 'Enter' || event.key === ' ') && hold(event), true);
}

/**
 * `import()` first looks for the module among those that have run. That alone would load the later script at once. This
 * is for modules that need nothing of it.
 */
export function importAlone<T>(load: () => T): T {
  const { nativeRequire } = globalThis as { nativeRequire?: unknown };
  Object.assign(globalThis, { nativeRequire: undefined });
  try {
    return load();
  } finally {
    Object.assign(globalThis, { nativeRequire });
  }
}

/** On a slow network the first request may still succeed. Running a script twice does no harm. */
const SCRIPT_REPEATED_AFTER_MS = 30_000;

/**
 * `import()` runs a captive portal's page as a script, notices no error, and never loads that script again. It only asks
 * for scripts whose modules are missing. So a script that is asked for after it ran gets another address. The same helps
 * when the network has lost the request, for which `import()` would wait forever.
 */
export function repeatWrongScripts(): void {
  const bundler = globalThis as unknown as { __loadBundleAsync(path: string): Promise<void> };
  const load = bundler.__loadBundleAsync;
  const runs = new Map<string, number>();
  const run = (path: string, before: number): Promise<void> => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const again = new Promise<void>((resolve) => {
      timer = setTimeout(() => resolve(run(path, before + 1)), SCRIPT_REPEATED_AFTER_MS);
    });
    return Promise.race([load(before ? `${path}?${before}` : path), again]).finally(() => clearTimeout(timer));
  };
  bundler.__loadBundleAsync = async (path) => {
    const before = runs.get(path) ?? 0;
    await run(path, before);
    runs.set(path, before + 1);
  };
}

export const scripts = {
  fetch(): void {
    loading ??= isLoaded ? Promise.resolve() : fetchLater();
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
