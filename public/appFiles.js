// Caches the app's own files, so that it starts without a network, as on a phone. No account data are cached here.

/** The page lists its scripts in this worker's URL, so each build installs its own worker. */
const files = new URL(location.href).searchParams.getAll('file');
const CACHES = 'ruzuvavi.app ';
const BUILD = CACHES + files.join(' ');
const PAGE = '/';
/** The server may have a newer build, but a slow network must not delay the start. */
const MAX_PAGE_WAIT_MS = 1000;
/** Files and backend requests, which the cached page must not answer. */
const NOT_A_PAGE = /^\/\w+\/v1\/|\.\w+$/;

const findCached = (request) => caches.match(request, { cacheName: BUILD, ignoreVary: true }).catch(() => {});

/** The browser compiles scripts that are cached during the installation once, and not at each start. */
async function cacheFiles() {
  const cache = await caches.open(BUILD);
  await cache.addAll([PAGE, ...files]);
}

/** Where supported, the browser serves the scripts from the cache by itself and starts this worker only for pages. */
async function route(installing) {
  const exactly = (path) => ({ urlPattern: { pathname: path.replace(/[@:*+?(){}]/g, '\\$&') } });
  await installing.addRoutes([
    ...files.map((path) => ({ condition: exactly(path), source: { cacheName: BUILD } })),
    { condition: { not: { requestMode: 'navigate' } }, source: 'network' },
  ]);
}

async function deleteOldCaches() {
  const others = (await caches.keys()).filter((name) => name.startsWith(CACHES) && name !== BUILD);
  await Promise.all(others.map((name) => caches.delete(name)));
}

async function page({ request, preloadResponse }) {
  const asked = Promise.resolve(preloadResponse).then((early) => early ?? fetch(request));
  if (NOT_A_PAGE.test(new URL(request.url).pathname)) return asked;
  const answer = await Promise.race([asked.catch(() => {}), new Promise((late) => setTimeout(late, MAX_PAGE_WAIT_MS))]);
  return answer && answer.status < 500 ? answer : ((await findCached(PAGE)) ?? asked);
}

if (files.length > 0) {
  // On a full disk the app works without the cache, but its notifications still need the worker.
  self.addEventListener('install', (event) => event.waitUntil(Promise.allSettled([cacheFiles(), route(event)])));
  self.addEventListener('activate', (event) =>
    event.waitUntil(Promise.allSettled([deleteOldCaches(), self.registration.navigationPreload?.enable()])),
  );
  self.addEventListener('fetch', (event) => {
    const { mode, url } = event.request;
    if (mode === 'navigate') event.respondWith(page(event));
    else if (files.includes(new URL(url).pathname))
      event.respondWith(findCached(url).then((file) => file ?? fetch(event.request)));
  });
}
