/** What counts as online: rules that combine what is heard live with the backend's slower word. */
import { toMs } from '@/i18n/times';

/** Between two reports that the app is open; the backend forgets one after 90 s. */
export const HEARTBEAT_MS = 40_000;
/** Between two signs of life while somebody watches. The service closes a channel that gives more than 5 in 30 s. */
export const REFRESH_MS = 7000;
export const WATCH_PING_MS = 20_000;
/** How long the signs of life go on after the last watcher asked for them. */
export const WATCH_HOLD_MS = 30_000;
/** How long a sign of life counts. */
export const LIVE_TTL_MS = 14_000;
/** The same for one that may be old: it was there when the watcher came. */
export const FIRST_CONFIRM_MS = 8000;
export const POLL_TTL_MS = 40_000;
/** The backend learns a moment later than the watchers that somebody came or left. */
export const LEFT_REFETCH_MS = 2000;
export const BACKGROUND_CLOSE_MS = 20_000;

/** What is heard of one person. */
export interface PresenceView {
  /** The channel is joined and has told who is on it. */
  live: boolean;
  /** The person is on the channel. */
  present: boolean;
  /** The person was heard since the watching began. */
  seenLive: boolean;
  /** When a sign of life was last heard, by this phone's clock; 0: never. */
  heardAt: number;
}

/** The backend's word. */
interface KnownPresence {
  online: boolean;
  /** When it came. */
  at: number;
  /** The person does not tell. */
  hidden: boolean;
}

const RETRIES = [30_000, 120_000, 600_000] as const;

export const retryDelay = (failures: number): number => RETRIES[Math.min(Math.max(failures, 1), 3) - 1]!;

export const heardAtForJoin = (beforeFirstSync: boolean, now: number): number =>
  beforeFirstSync ? now - LIVE_TTL_MS + FIRST_CONFIRM_MS : now;

/** `recheckIn`: the answer may change after so many ms even when nothing is heard. */
export function onlineNow(
  view: PresenceView | undefined,
  known: KnownPresence | undefined,
  now: number,
): { online: boolean; recheckIn?: number } {
  if (known?.hidden) return { online: false };
  const heardFor = view?.live && view.present ? view.heardAt + LIVE_TTL_MS - now : 0;
  if (heardFor > 0) return { online: true, recheckIn: heardFor };
  if (view?.live && view.seenLive) return { online: false };
  const knownFor = known?.online ? known.at + POLL_TTL_MS - now : 0;
  return knownFor > 0 ? { online: true, recheckIn: knownFor } : { online: false };
}

/** The later of what the backend knows and what was heard; null for those who don't tell. */
export function lastSeenAt(known: string | null | undefined, view: PresenceView | undefined): string | null {
  if (!known) return null;
  if (!view?.seenLive || !view.heardAt || toMs(known) >= view.heardAt) return known;
  return new Date(view.heardAt).toISOString();
}
