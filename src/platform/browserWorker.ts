/** Browser only: registers the service worker, which caches the app's files and shows notifications. See `public/`. */

/** Production bundles have a hash in their name, development ones have none. */
const isBuilt = (path: string) => /-[0-9a-f]{16,}\.js$/.test(path);

/** Scripts that the service worker caches. */
function appFiles(): string[] {
  const tags = document.querySelectorAll('script[src], link.later');
  const paths = [...tags].map((tag) => tag.getAttribute('src') ?? tag.getAttribute('href') ?? '');
  // Caches only the language packs that were loaded, not all of them.
  const loaded = performance.getEntriesByType?.('resource').map(({ name }) => new URL(name).pathname) ?? [];
  return [...paths, ...loaded.filter((path) => /\/pack-\w+\.js$/.test(path))].filter(
    (path) => path.startsWith('/') && isBuilt(path),
  );
}

let registered: Promise<ServiceWorkerRegistration | null> | undefined;

/** Null in browsers without service workers. */
export function browserWorker(): Promise<ServiceWorkerRegistration | null> {
  registered ??= (async () => {
    const { serviceWorker } = navigator;
    if (!serviceWorker) return null;
    const files = new URLSearchParams(appFiles().map((path) => ['file', path]));
    await serviceWorker.register(`/service-worker.js?${files}`);
    return serviceWorker.ready;
  })().catch(() => null);
  return registered;
}
