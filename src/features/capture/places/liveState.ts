import { ms } from '@/messaging/mergeMessages';
import type { LiveLocationRow, MessageMeta } from '@/messaging/types';

interface LiveState {
  isLive: boolean;
  /** A timestamp in ms; 0 without a live location. */
  end: number;
  /** Minutes since the last position; undefined before the first one. */
  minutes?: number;
}

/** `now` is the server's time, like the end in `row`. The end in the message comes from the sender's clock. */
export function liveState(live: MessageMeta['live'] | null, row: LiveLocationRow | undefined, now: number): LiveState {
  const end = row ? ms(row.until) : Number(live?.until) || 0;
  const isLive = !!live && !row?.stopped && end > now;
  return { isLive, end, ...(row?.enc && { minutes: Math.max(0, Math.round((now - ms(row.updated_at)) / 60_000)) }) };
}
