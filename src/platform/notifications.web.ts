import { createTable } from './browserTable';
import { browserWorker } from './browserWorker';
import type { Notice, NoticeTap, Notifications } from './types';

interface Scheduled extends Notice {
  at: number;
}

/** What waits for its time, so that a reload or a closed browser does not lose it. */
const table = createTable<Scheduled>('notices');
const timers = new Map<string, ReturnType<typeof setTimeout>>();

/** The browser's timers take no longer waits. */
const LONGEST_MS = 2 ** 31 - 1;

async function show(id: string, { title, body, data, silent, about }: Notice) {
  if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return;
  (await browserWorker())?.active?.postMessage({ show: { id, title, body, data, silent, about } });
}

function arm(id: string, at: number) {
  clearTimeout(timers.get(id));
  const wait = Math.min(LONGEST_MS, Math.max(0, at - Date.now()));
  timers.set(
    id,
    setTimeout(() => due(id).catch(() => {}), wait),
  );
}

async function due(id: string) {
  timers.delete(id);
  // Another tab may have shown, moved or cancelled it.
  const [notice] = await table.get([id]);
  if (!notice) return;
  if (notice.at > Date.now()) return arm(id, notice.at);
  await table.write([[id, undefined]]);
  // Two tabs that are awake at the same moment both come here.
  await show(id, { ...notice, about: `${id} ${notice.at}` });
}

table.all().then(
  (rows) => rows.forEach(({ at }, id) => void arm(id, at)),
  () => {},
);

async function onScreen(id?: string): Promise<Notification[]> {
  const worker = await browserWorker();
  // In turns with `public/notifications.js`, which says why.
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
    // The worker asks every page in sight: another tab than this one may be the one that tells.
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
    // One may have opened this page.
    browserWorker().then((registration) => registration?.active?.postMessage({ ready: true }));
    return () => navigator.serviceWorker?.removeEventListener('message', onMessage);
  },
};
