/**
 * Writes where this browser is, for as long as a position is shared and a page of the app is open. The shares are kept, so that
 * a page that is loaded again goes on with them. Each proves itself by its own token and needs no session, as on the phone.
 */
import { SUPABASE_KEY, SUPABASE_URL } from '@/foundation/backend/settings';
import { withTimeout } from '@/foundation/errors';
import { readPref, writePref } from '@/foundation/stores/prefs';
import { followPosition } from '@/platform/position.web';
import type { Place } from '@/platform/types';
import { lockLive } from './livePosition';

interface Share {
  token: string;
  key: string;
  /** Its end in ms by this device's clock. */
  until: number;
}

const PREF = 'liveShares';
/** Somebody on the way is told no more often; each message costs data. */
const MOVING_MS = 10_000;
/** Somebody who stands still is told again, so that the others see that it still holds. */
const STILL_MS = 60_000;
/** A request that hangs on a lost connection must not hold up the next position. */
const PATIENCE_MS = 15_000;

let shares: Map<string, Share> | undefined;
const written = new Map<string, { place: Place; at: number }>();
let place: Place | undefined;
let stopFollowing: (() => void) | undefined;
let timer: ReturnType<typeof setInterval> | undefined;
let isWriting = false;

function all(): Map<string, Share> {
  if (!shares) {
    try {
      shares = new Map(Object.entries(JSON.parse(readPref(PREF, '') || '{}') as Record<string, Share>));
    } catch {
      shares = new Map();
    }
  }
  return shares;
}

function save(): void {
  writePref(PREF, all().size ? JSON.stringify(Object.fromEntries(all())) : '');
  if (all().size) follow();
  else {
    stopFollowing?.();
    stopFollowing = undefined;
    clearInterval(timer);
    timer = undefined;
    place = undefined;
  }
}

function follow(): void {
  if (stopFollowing) return;
  timer = setInterval(write, MOVING_MS);
  const move = (next: Place) => {
    const isFirst = !place;
    place = next;
    if (isFirst) write();
  };
  // An old place told again would look like a new one.
  const lose = () => {
    place = undefined;
  };
  stopFollowing = followPosition(move, refused, lose);
}

async function write(): Promise<void> {
  if (isWriting) return;
  isWriting = true;
  for (const [id, share] of [...all()]) {
    if (share.until <= Date.now()) stop(id);
    else if (place) await writeOne(id, share, place).catch(() => {});
  }
  isWriting = false;
}

async function writeOne(id: string, { key, token }: Share, now: Place): Promise<void> {
  const last = written.get(id);
  const hasMoved = last?.place.lat !== now.lat || last.place.lng !== now.lng;
  if (last && !hasMoved && Date.now() - last.at < STILL_MS) return;
  const record = await lockLive(key, id, now);
  // It may have been stopped meanwhile.
  if (!all().has(id)) return;
  const answer = await withTimeout(ask('live_write', { mid: id, token, record }), PATIENCE_MS);
  if (!answer.ok) return;
  if ((await answer.json()) === true) written.set(id, { place: now, at: Date.now() });
  // Ended on the backend: stopped elsewhere, or its message was deleted.
  else stop(id);
}

const ask = (procedure: string, args: object) =>
  fetch(`${SUPABASE_URL}/rest/v1/rpc/${procedure}`, {
    method: 'POST',
    headers: { apikey: SUPABASE_KEY, 'Content-Type': 'application/json' },
    body: JSON.stringify(args),
  });

/** The browser tells no position any more, so the others must not wait for one. */
function refused(): void {
  for (const [mid, { token }] of all()) ask('live_stop', { mid, token }).catch(() => {});
  stop(null);
}

function stop(id: string | null): void {
  if (id === null) {
    all().clear();
    written.clear();
  } else {
    all().delete(id);
    written.delete(id);
  }
  save();
}

export const liveWriter = {
  startLiveLocation(messageId: string, token: string, key: string, until: number): void {
    all().set(messageId, { token, key, until });
    save();
    write();
  },
  stopLiveLocation: stop,
  liveShares: (): unknown[] => [...all().keys()],
};

setTimeout(() => all().size && save());
