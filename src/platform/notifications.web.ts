import { createTable } from './browserTable';
import { browserWorker } from './browserWorker';
import type { Notice, NoticeTap, Notifications } from './types';

interface Scheduled extends Notice {
  at: number;
}

/** Scheduled notifications, stored so that they survive a reload or a closed browser. */
const table = createTable<Scheduled>('notices');
const timers = new Map<string, ReturnType<typeof setTimeout>>();

/** The longest delay that setTimeout accepts. */
const MAX_TIMEOUT_MS = 2 ** 31 - 1;

async function show(id: string, { title, body, data, silent, about }: Notice) {
  if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return;
  (await browserWorker())?.active?.postMessage({ show: { id, title, body, data, silent, about } });
}

function arm(id: string, at: number) {
  clearTimeout(timers.get(id));
  const wait = Math.min(MAX_TIMEOUT_MS, Math.max(0, at - Date.now()));
  timers.set(
    id,
    setTimeout(() => showDue(id).catch(() => {}), wait),
  );
}

async function showDue(id: string) {
  timers.delete(id);
  // Another tab may have shown, rescheduled or cancelled this notification.
  const [notice] = await table.get([id]);
  if (!notice) return;
  if (notice.at > Date.now()) return arm(id, notice.at);
  await table.write([[id, undefined]]);
  // Two tabs can get here at the same moment. `about` lets the service worker drop the duplicate.
  await show(id, { ...notice, about: `${id} ${notice.at}` });
}

table.all().then(
  (rows) => rows.forEach(({ at }, id) => void arm(id, at)),
  () => {},
);

async function onScreen(id?: string): Promise<Notification[]> {
  const worker = await browserWorker();
  // Shares a lock with `public/notifications.js`, which gives the reason.
  return worker ? navigator.locks.request('ruzuvavi.notices', () => worker.getNotifications({ tag: id })) : [];
}

export const notifications: Notifications = {
  isReachable: false,
  deviceToken: async () => '',
  serviceToken: async () => {
    throw new Error('A browser has none');
  },
  setChannels: async () => {},
  setButtons: async () => {},
  setFilter(isShown) {
    // The service worker asks each visible tab, because the notification's chat may be open in any of them.
    navigator.serviceWorker?.addEventListener('message', ({ data, ports }: MessageEvent<{ ask?: Notice['data'] }>) => {
      if (data?.ask) ports[0]?.postMessage(isShown(data.ask));
    });
  },

  show,
  async schedule(id, at, notice) {
    await table.write([[id, { ...notice, at }]]);
    arm(id, at);
  },
  async cancel(id) {
    clearTimeout(timers.get(id));
    timers.delete(id);
    await table.write([[id, undefined]]);
  },
  shown: async () => (await onScreen()).map(({ tag, data }) => ({ id: tag, data: data ?? {} })),
  async dismiss(id) {
    for (const notification of await onScreen(id)) notification.close();
  },

  onTap(listener) {
    const onMessage = ({ data }: MessageEvent<{ tap?: NoticeTap }>) => {
      if (data?.tap) listener(data.tap);
    };
    navigator.serviceWorker?.addEventListener('message', onMessage);
    // The service worker holds a tap that opened this page until it gets this message.
    browserWorker().then((registration) => registration?.active?.postMessage({ ready: true }));
    return () => navigator.serviceWorker?.removeEventListener('message', onMessage);
  },
};
