/** Owns what a screen shows about another person: their row from the server, refreshed regularly, and live presence. */
import { createStore, type Store } from '@/foundation/stores/store';
import { onNetworkBack } from '@/foundation/timing/networkBack';
import { type PersonInfo, peopleInfo } from '@/messaging/chatService';
import { onOwnChange } from '@/messaging/live/chatsFeed';
import { appState } from '@/platform/appState';
import { LEFT_REFETCH_MS, lastSeenAt, onlineNow, type PresenceView } from './presence/presenceRules';
import { watchPresence } from './presence/watching';

const POLL_MS = 30_000;
/**
 * Live presence already covers the online status, so polling only has to refresh the name, the picture and the like.
 */
const POLL_HEARD_MS = 120_000;
const AFTER_RECHECK_MS = 50;

export type SetPartner = (next: PersonInfo | null | ((held: PersonInfo | null) => PersonInfo | null)) => void;

export interface Partner {
  info: Store<PersonInfo | null>;
  set: SetPartner;
  /** Fetches the row at once and then regularly. Returns a function that stops it. */
  poll(): () => void;
  /** Subscribes to the person's live presence. Returns a function that stops it. */
  watch(): () => void;
}

function isSame(a: PersonInfo, b: PersonInfo): boolean {
  return (Object.keys(b) as (keyof PersonInfo)[]).every(
    // The timestamp changes with every sign of life, but nobody sees it while the person is online.
    (key) => a[key] === b[key] || (key === 'last_seen_at' && a.online && b.online),
  );
}

export function partnerOf(id: string): Partner {
  const info = createStore<PersonInfo | null>(null);
  let row: PersonInfo | null = null;
  let fetchedAt = 0;
  /** When the online status was last confirmed. */
  let rowAt = 0;
  let view: PresenceView | undefined;
  let changes = 0;
  let recheck: ReturnType<typeof setTimeout> | undefined;
  let isPolling = false;

  function show() {
    clearTimeout(recheck);
    if (!row) return info.set(null);
    const known = { online: row.online, at: rowAt, hidden: !row.last_seen_at };
    const { online, recheckIn } = onlineNow(view, known, Date.now());
    if (recheckIn !== undefined) recheck = setTimeout(show, recheckIn + AFTER_RECHECK_MS);
    const next = { ...row, online, last_seen_at: lastSeenAt(row.last_seen_at, view) };
    info.set((old) => (old && isSame(old, next) ? old : next));
  }

  async function fetchRow() {
    if (!isPolling) return;
    const asked = ++changes;
    const rows = await peopleInfo([id]).catch(() => undefined);
    // A change made meanwhile, such as a block, is newer than this response.
    if (!rows || asked !== changes || !isPolling) return;
    row = rows[0] ?? null;
    fetchedAt = Date.now();
    rowAt = fetchedAt;
    show();
  }

  function pollAgain() {
    if (!view?.live || !view.seenLive || Date.now() - fetchedAt > POLL_HEARD_MS - POLL_MS / 2) fetchRow();
  }

  return {
    info,
    set(next) {
      changes += 1;
      row = typeof next === 'function' ? next(row) : next;
      show();
    },
    poll() {
      let timer: ReturnType<typeof setInterval> | undefined;
      const follow = () => {
        const isActive = appState.appPhase() === 'active';
        if (isActive === (timer !== undefined)) return;
        clearInterval(timer);
        timer = isActive ? setInterval(pollAgain, POLL_MS) : undefined;
        if (isActive) fetchRow();
      };
      isPolling = true;
      follow();
      const stopHearing = appState.onAppPhase(follow);
      const stopWaiting = onNetworkBack(fetchRow);
      const stopOwn = onOwnChange((what) => {
        if (what === 'blocks') fetchRow();
      });
      return () => {
        isPolling = false;
        clearInterval(timer);
        stopHearing();
        stopWaiting();
        stopOwn();
      };
    },
    watch() {
      let asking: ReturnType<typeof setTimeout> | undefined;
      const stop = watchPresence(id, (news) => {
        if (news.present !== view?.present) clearTimeout(asking);
        const hasLeft = view?.present && !news.present;
        // A person who was never online looks the same as one who hides their status, so the server has to tell.
        const isNew = news.present && !view?.present && row && !row.last_seen_at;
        if (view && news.changes !== view.changes) fetchRow();
        if (hasLeft || isNew) asking = setTimeout(fetchRow, LEFT_REFETCH_MS);
        view = news;
        if (row && news.present && news.heardAt > rowAt) {
          // Counts like a response from the server, in case the live connection drops.
          row = { ...row, online: true };
          rowAt = news.heardAt;
        }
        show();
      });
      return () => {
        stop();
        clearTimeout(asking);
        clearTimeout(recheck);
      };
    },
  };
}
