// Shows the app's notifications in a browser. A tap opens the app, even if all its pages are closed.

/** Events that were shown lately, because every open page reports the same ones. */
const shownEvents = new Set();
const KEPT = 200;
const ANSWER_TIMEOUT_MS = 1000;
/** A tap that opened a page, until that page fetches it. */
let pendingTap;

const pages = () => self.clients.matchAll({ type: 'window', includeUncontrolled: true });

/**
 * Asks the page, because only it knows what is on its screen. A worker sees just the URL that the page first loaded.
 */
const allows = (page, data) =>
  new Promise((answer) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = (event) => answer(event.data);
    page.postMessage({ ask: data ?? {} }, [port2]);
    setTimeout(answer, ANSWER_TIMEOUT_MS, true);
  });

async function show({ id, title, body, data, silent, about }) {
  if (about) {
    if (shownEvents.has(about)) return;
    shownEvents.add(about);
    if (shownEvents.size > KEPT) shownEvents.delete(shownEvents.values().next().value);
  }
  const inSight = (await pages()).filter((page) => page.visibilityState === 'visible');
  if ((await Promise.all(inSight.map((page) => allows(page, data)))).includes(false)) return;
  const how = { tag: id, renotify: !silent, silent: !!silent, body, data, icon: '/icon.png' };
  // The browser loses a notification that is being shown while a page lists them, so both take this lock.
  await navigator.locks.request('ruzuvavi.notices', () => self.registration.showNotification(title, how));
}

async function open({ tag, timestamp, data }, action) {
  const tap = { id: `${tag} ${timestamp}`, action: action || null, data: data ?? {} };
  const all = await pages();
  const page = all.find((one) => one.focused) ?? all.find((one) => one.visibilityState === 'visible') ?? all[0];
  if (page) {
    page.postMessage({ tap });
    await page.focus();
  } else {
    pendingTap = tap;
    await self.clients.openWindow('/');
  }
}

self.addEventListener('message', (event) => {
  const { show: notice, ready } = event.data;
  if (notice) event.waitUntil(show(notice));
  if (ready && pendingTap) {
    event.source.postMessage({ tap: pendingTap });
    pendingTap = undefined;
  }
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(open(event.notification, event.action));
});
