/**
 * Writes where this device is, for as long as a position is shared. The shares are kept, so that the next run of the script goes on
 * with them. Each proves itself by its own token and needs no session.
 */
import { SUPABASE_KEY, SUPABASE_URL } from '@/foundation/backend/settings';
import { withTimeout } from '@/foundation/errors';
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { Place } from '@/platform/types';
import { lockLive } from './livePosition';

export interface Share {
  token: string;
  key: string;
  /** Its end in ms by this device's clock. */
  until: number;
}

interface Written {
  place: Place;
  at: number;
}

const PREF = 'liveShares';
/** How often a position is looked at. */
export const MOVING_MS = 10_000;
/** Somebody on the way is told no more often; each message costs data. */
const SOONEST_MS = 5000;
/** Somebody who stands still is told again, so that the others see that it still holds. */
const STILL_MS = 60_000;
/** A request that hangs on a lost connection must not hold up the next position. */
const PATIENCE_MS = 15_000;

/** What becomes of a share now. Without a place the device does not know where it is. */
export function nextStep(share: Share, last: Written | undefined, place: Place | undefined, now: number) {
  if (share.until <= now) return 'end';
  if (!place) return 'wait';
  if (!last) return 'write';
  const hasMoved = last.place.lat !== place.lat || last.place.lng !== place.lng;
  // The clock may have been set back since.
  return Math.abs(now - last.at) >= (hasMoved ? SOONEST_MS : STILL_MS) ? 'write' : 'wait';
}

const ask = (procedure: string, args: object) =>
  fetch(`${SUPABASE_URL}/rest/v1/rpc/${procedure}`, {
    method: 'POST',
    headers: { apikey: SUPABASE_KEY, 'Content-Type': 'application/json' },
    body: JSON.stringify(args),
  });

/** `onChange` hears of every start and end. */
export function createLiveSharing(onChange: () => void) {
  let shares: Map<string, Share> | undefined;
  const written = new Map<string, Written>();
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

  function changed(): void {
    writePref(PREF, all().size ? JSON.stringify(Object.fromEntries(all())) : '');
    onChange();
  }

  function stop(id: string | null): void {
    if (id === null) {
      all().clear();
      written.clear();
    } else {
      all().delete(id);
      written.delete(id);
    }
    changed();
  }

  async function writeOne(id: string, { key, token }: Share, place: Place): Promise<void> {
    const record = await lockLive(key, id, place);
    // It may have been stopped meanwhile.
    if (!all().has(id)) return;
    const answer = await withTimeout(ask('live_write', { mid: id, token, record }), PATIENCE_MS);
    if (!answer.ok) return;
    if ((await answer.json()) === true) written.set(id, { place, at: Date.now() });
    // Ended on the backend: stopped elsewhere, or its message was deleted.
    else stop(id);
  }

  return {
    all,
    stop,
    start(id: string, share: Share): void {
      all().set(id, share);
      changed();
    },

    async write(place?: Place): Promise<void> {
      if (isWriting) return;
      isWriting = true;
      for (const [id, share] of [...all()]) {
        const step = nextStep(share, written.get(id), place, Date.now());
        if (step === 'end') stop(id);
        else if (step === 'write' && place) await writeOne(id, share, place).catch(() => {});
      }
      isWriting = false;
    },

    /** The device tells no position any more, so the others must not wait for one. */
    giveUp(): void {
      for (const [mid, { token }] of all()) ask('live_stop', { mid, token }).catch(() => {});
      stop(null);
    },
  };
}
