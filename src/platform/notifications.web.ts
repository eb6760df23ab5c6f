import { createTable } from './browserTable';
import type { Notice, NoticeTap, Notifications } from './types';

interface Scheduled extends Notice {
  at: number;
}

/** What waits for its time, so that a reload or a closed browser does not lose it. */
const table = createTable<Scheduled>('notices');
const timers = new Map<string, ReturnType<typeof setTimeout>>();
const onScreen = new Map<string, { notification: Notification; data: Notice['data'] }>();
const listeners = new Set<{ hear: (tap: NoticeTap) => void }>();

/** The browser's timers take no longer waits. */
const LONGEST_MS = 2 ** 31 - 1;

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
  show(id, notice);
}

function show(id: string, { title, body, data }: Notice) {
  // Two tabs that are awake at the same moment show it once, thanks to the tag.
  const notification = new Notification(title, { body, data, tag: id });
  onScreen.set(id, { notification, data });
  notification.onclose = () => {
    if (onScreen.get(id)?.notification === notification) onScreen.delete(id);
  };
  notification.onclick = () => {
    window.focus();
    notification.close();
    for (const { hear } of [...listeners]) hear({ id, action: null, data });
  };
}

table.all().then(
  (rows) => rows.forEach(({ at }, id) => void arm(id, at)),
  () => {},
);

export const notifications: Notifications = {
  async schedule(id, at, notice) {
    await table.write([[id, { ...notice, at }]]);
    arm(id, at);
  },
  async cancel(id) {
    clearTimeout(timers.get(id));
    timers.delete(id);
    await table.write([[id, undefined]]);
  },
  shown: async () => Array.from(onScreen, ([id, { data }]) => ({ id, data })),
  async dismiss(id) {
    onScreen.get(id)?.notification.close();
  },
  onTap(hear) {
    const listener = { hear };
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },
};
