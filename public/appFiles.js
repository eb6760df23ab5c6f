// Keeps the app's own files on the device, so that it starts without a network as it does on a phone. Nothing of an account
// is kept here.

/** The page names its scripts in this worker's address, so each build installs a worker of its own. */
const files = new URL(location.href).searchParams.getAll('file');
const CACHES = 'ruzuvavi.app ';
const BUILD = CACHES + files.join(' ');
const PAGE = '/';
/** The server may have a newer build, but a network that hangs must not hold up the start. */
const LONGEST_WAIT_MS = 1000;
/** Files, and whatever a backend at the same address answers. */
const NO_SCREEN = /^\/\w+\/v1\/|\.\w+$/;

const kept = (request) => caches.match(request, { cacheName: BUILD, ignoreVary: true }).catch(() => {});

/** Scripts that are stored during the installation are compiled once, and not at each start. */
async function keep() {
  const cache = await caches.open(BUILD);
  await cache.addAll([PAGE, ...files]);
}

/** Where the browser can, it serves the scripts by itself and wakes this worker only for pages. */
async function route(installing) {
  const exactly = (path) => ({ urlPattern: { pathname: path.replace(/[@:*+?(){}]/g, '\\$&') } });
  await installing.addRoutes([
    ...files.map((path) => ({ condition: exactly(path), source: { cacheName: BUILD } })),
    { condition: { not: { requestMode: 'navigate' } }, source: 'network' },
  ]);
}

async function dropOthers() {
  const others = (await caches.keys()).filter((name) => name.startsWith(CACHES) && name !== BUILD);
  await Promise.all(others.map((name) => caches.delete(name)));
}

async function page({ request, preloadResponse }) {
  const asked = Promise.resolve(preloadResponse).then((early) => early ?? fetch(request));
  if (NO_SCREEN.test(new URL(request.url).pathname)) return asked;
  const answer = await Promise.race([asked.catch(() => {}), new Promise((late) => setTimeout(late, LONGEST_WAIT_MS))]);
  return answer && answer.status < 500 ? answer : ((await kept(PAGE)) ?? asked);
}

if (files.length > 0) {
  // On a full disk the app does without them; its notifications need the worker all the same.
  self.addEventListener('install', (event) => event.waitUntil(Promise.allSettled([keep(), route(event)])));
  self.addEventListener('activate', (event) =>
    event.waitUntil(Promise.allSettled([dropOthers(), self.registration.navigationPreload?.enable()])),
  );
  self.addEventListener('fetch', (event) => {
    const { mode, url } = event.request;
    if (mode === 'navigate') event.respondWith(page(event));
    else if (files.includes(new URL(url).pathname))
      event.respondWith(kept(url).then((file) => file ?? fetch(event.request)));
  });
}
