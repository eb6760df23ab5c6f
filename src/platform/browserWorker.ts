/** Browser only: registers the service worker, which caches the app's files and shows notifications. See `public/`. */

let registered: Promise<ServiceWorkerRegistration | null> | undefined;

/** Null in browsers without service workers. */
export function browserWorker(): Promise<ServiceWorkerRegistration | null> {
  registered ??= (async () => {
    const { serviceWorker } = navigator;
    if (!serviceWorker) return null;
    // The worker caches the texts of this language.
    const registration = await serviceWorker.register(`/service-worker.js?lang=${document.documentElement.lang}`);
    // The page came from the cache, so this looks for a newer build.
    if (serviceWorker.controller) registration.update().catch(() => {});
    return serviceWorker.ready;
  })().catch(() => null);
  return registered;
}
