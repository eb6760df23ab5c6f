/** Browser only: the worker that outlives the pages. It keeps the app's files and shows notifications; see `public/`. */

/** The bundler puts a hash into the names of what it builds for good; what it serves to a developer has none. */
const isBuilt = (path: string) => /-[0-9a-f]{16,}\.js$/.test(path);

/** The scripts that the page names. */
function appFiles(): string[] {
  const tags = document.querySelectorAll('script[src], link.later');
  const paths = [...tags].map((tag) => tag.getAttribute('src') ?? tag.getAttribute('href') ?? '');
  // Includes only the language in use.
  const loaded = performance.getEntriesByType?.('resource').map(({ name }) => new URL(name).pathname) ?? [];
  return [...paths, ...loaded.filter((path) => /\/pack-\w+\.js$/.test(path))].filter(
    (path) => path.startsWith('/') && isBuilt(path),
  );
}

let registered: Promise<ServiceWorkerRegistration | null> | undefined;

/** Null where there is none. */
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
