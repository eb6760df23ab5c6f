/**
 * Browser only. The build cuts the app in parts (see `scripts/lib/laterScript.mjs`): the entry script draws the first screen,
 * the later script holds what all else shares, and each feature has a script of its own, which `import()` asks for.
 */

const run = (how: Partial<HTMLScriptElement>) =>
  document.head.appendChild(Object.assign(document.createElement('script'), how));

const AGAIN_MS = 2000;
/** For a page that is never idle, or that nobody sees. */
const LONGEST_WAIT_MS = 500;

/** A developer's server gives everything in one piece and names no later script. */
const src = document.querySelector<HTMLLinkElement>('link#later')?.href;
let isRead = !src;
let file: string | undefined;
let loading: Promise<void> | undefined;
const waiting = new Set<() => void>();

function done() {
  isRead = true;
  Object.assign(globalThis, { nativeRequire: undefined });
  if (file) URL.revokeObjectURL(file);
  // In a task of its own: this may run inside a `require`.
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

/** Another build has other names for its scripts, and the server no longer knows the old ones. */
async function lookForNewBuild(): Promise<void> {
  const entry = document.querySelector('script[src*="/entry-"]')?.getAttribute('src');
  if (!entry) return;
  const page = await fetch('/', { cache: 'no-store' }).catch(() => null);
  if (page?.ok && !(await page.text()).includes(entry)) location.reload();
}

/** Asks until the network answers. */
async function fetchLater(): Promise<void> {
  for (;;) {
    try {
      const answer =
        (await globalThis.caches?.match(src!, { ignoreVary: true }).catch(() => {})) ?? (await fetch(src!));
      if (answer.ok && answer.headers.get('content-type')?.includes('javascript')) {
        file = URL.createObjectURL(await answer.blob());
        return;
      }
      await lookForNewBuild();
    } catch {}
    await new Promise((again) => setTimeout(again, AGAIN_MS));
  }
}

/** Reads the later script by its address, since the browser keeps what it compiled under that. */
const readLater = (): Promise<void> =>
  new Promise((read) => {
    if (isRead) return read();
    const end = () => {
      done();
      read();
    };
    run({ src, onload: end, onerror: () => readNow() ?? read() });
  });

function readNow(): void {
  if (isRead) return;
  const reading = new XMLHttpRequest();
  reading.open('GET', file ?? src!, false);
  reading.send();
  if (reading.status && reading.status !== 200) throw new Error('The rest of the app could not be loaded');
  run({ text: reading.responseText }).remove();
  done();
}

if (src) {
  // The bundler's last resort for a module that it does not know: somebody was faster than the download, or than the idle
  // moment in which the script is read.
  Object.assign(globalThis, { nativeRequire: readNow });
}

export const scripts = {
  fetch(): void {
    loading ??= isRead ? Promise.resolve() : fetchLater();
  },
  isRead: (): boolean => isRead,
  readWhenIdle(): void {
    scripts.fetch();
    loading!.then(() => (globalThis.requestIdleCallback ?? setTimeout)(readLater, { timeout: LONGEST_WAIT_MS }));
  },
  whenRead(start: () => unknown): () => void {
    let stop: unknown;
    const run = () => {
      stop = start();
    };
    // In the order in which they were asked for.
    if (isRead && !waiting.size) run();
    else waiting.add(run);
    return () => {
      waiting.delete(run);
      if (typeof stop === 'function') stop();
    };
  },
  async ready(): Promise<void> {
    scripts.fetch();
    await loading;
    await readLater();
  },
  lookForNewBuild,
};
