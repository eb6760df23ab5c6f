// Shows the app's notifications in a browser and brings the app up when one is tapped, also after its last page was closed.

/** What was told lately: every open page hears of the same things. */
const told = new Set();
const KEPT = 200;
const LONGEST_ANSWER_MS = 1000;
/** A tap that the page which it opened has yet to fetch. */
let waiting;

const pages = () => self.clients.matchAll({ type: 'window', includeUncontrolled: true });

/** Only the page knows what is on its screen: the address that a worker sees is the one it was loaded with. */
const allows = (page, data) =>
  new Promise((answer) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = (event) => answer(event.data);
    page.postMessage({ ask: data ?? {} }, [port2]);
    setTimeout(answer, LONGEST_ANSWER_MS, true);
  });

async function show({ id, title, body, data, silent, about }) {
  if (about) {
    if (told.has(about)) return;
    told.add(about);
    if (told.size > KEPT) told.delete(told.values().next().value);
  }
  const inSight = (await pages()).filter((page) => page.visibilityState === 'visible');
  if ((await Promise.all(inSight.map((page) => allows(page, data)))).includes(false)) return;
  const how = { tag: id, renotify: !silent, silent: !!silent, body, data, icon: '/icon.png' };
  // The browser forgets a notification when a page asks for the list while it is being shown, so they take turns.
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
    waiting = tap;
    await self.clients.openWindow('/');
  }
}

self.addEventListener('message', (event) => {
  const { show: notice, ready } = event.data;
  if (notice) event.waitUntil(show(notice));
  if (ready && waiting) {
    event.source.postMessage({ tap: waiting });
    waiting = undefined;
  }
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(open(event.notification, event.action));
});
