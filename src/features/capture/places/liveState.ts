import { ms } from '@/messaging/mergeMessages';
import type { LiveLocationRow, MessageMeta } from '@/messaging/types';

interface LiveState {
  isLive: boolean;
  /** In ms; 0 without a share. */
  end: number;
  /** Since the last position; absent before the first one. */
  minutes?: number;
}

/** The message tells the end by its sender's clock, the row by the backend's, as `now` is. */
export function liveState(live: MessageMeta['live'] | null, row: LiveLocationRow | undefined, now: number): LiveState {
  const end = row ? ms(row.until) : Number(live?.until) || 0;
  const isLive = !!live && !row?.stopped && end > now;
  return { isLive, end, ...(row?.enc && { minutes: Math.max(0, Math.round((now - ms(row.updated_at)) / 60_000)) }) };
}
