/**
 * Sends this device's position while the user shares it. The shares are stored, so that they continue after a restart. Each
 * one is authenticated by its own token and needs no session.
 */
import { SUPABASE_KEY, SUPABASE_URL } from '@/foundation/backend/settings';
import { withTimeout } from '@/foundation/errors';
import { readPref, writePref } from '@/foundation/stores/prefs';
import type { Place } from '@/platform/types';
import { lockLive } from './livePosition';

export interface Share {
  token: string;
  key: string;
  /** When sharing ends, in ms by this device's clock. */
  until: number;
}

interface Written {
  place: Place;
  at: number;
}

const PREF = 'liveShares';
/** How often the position is checked. */
export const MOVING_MS = 10_000;
/** The minimum interval while the user moves, because every request costs data. */
const MIN_INTERVAL_MS = 5000;
/** An unchanged position is sent again after this time, so that others see that it is still current. */
const REPEAT_MS = 60_000;
/** The timeout of a request, so that a lost connection doesn't block the next position. */
const PATIENCE_MS = 15_000;

/** What to do with a share now. `place` is undefined while the position is unknown. */
export function nextStep(share: Share, last: Written | undefined, place: Place | undefined, now: number) {
  if (share.until <= now) return 'end';
  if (!place) return 'wait';
  if (!last) return 'write';
  const hasMoved = last.place.lat !== place.lat || last.place.lng !== place.lng;
  // The difference is negative if the clock has been set back.
  return Math.abs(now - last.at) >= (hasMoved ? MIN_INTERVAL_MS : REPEAT_MS) ? 'write' : 'wait';
}

const ask = (procedure: string, args: object) =>
  fetch(`${SUPABASE_URL}/rest/v1/rpc/${procedure}`, {
    method: 'POST',
    headers: { apikey: SUPABASE_KEY, 'Content-Type': 'application/json' },
    body: JSON.stringify(args),
  });

/** `onChange` is called whenever a share starts or ends. */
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
    // The share may have been stopped during the encryption.
    if (!all().has(id)) return;
    const answer = await withTimeout(ask('live_write', { mid: id, token, record }), PATIENCE_MS);
    if (!answer.ok) return;
    if ((await answer.json()) === true) written.set(id, { place, at: Date.now() });
    // The share has ended on the backend: it was stopped on another device, or its message was deleted.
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

    /** Ends all shares, because the device no longer provides a position that others could wait for. */
    giveUp(): void {
      for (const [mid, { token }] of all()) ask('live_stop', { mid, token }).catch(() => {});
      stop(null);
    },
  };
}
