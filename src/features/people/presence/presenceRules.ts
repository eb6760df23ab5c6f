/** Rules for who counts as online. They combine live presence with the slower reports from the server. */
import { toMs } from '@/i18n/times';

/** Interval of the reports that the app is open. The server drops a report after 90 s. */
export const HEARTBEAT_MS = 40_000;
/**
 * Interval of the signs of life while others are watching. The service closes a channel that sends more than 5 in 30 s.
 */
export const REFRESH_MS = 7000;
export const WATCH_PING_MS = 20_000;
/** How long the signs of life continue after the last request from a watcher. */
export const WATCH_HOLD_MS = 30_000;
/** How long a sign of life is valid. */
const LIVE_TTL_MS = 14_000;
/** The same for one that was there before the watcher came, and may be old. */
const FIRST_CONFIRM_MS = 8000;
const POLL_TTL_MS = 40_000;
/** Delay before refetching: the server learns later than the watchers that a person came or left. */
export const LEFT_REFETCH_MS = 2000;
export const BACKGROUND_CLOSE_MS = 20_000;

/** What the live channel tells about one person. */
export interface PresenceView {
  /** Whether the channel is joined and has told who is on it. */
  live: boolean;
  /** Whether the person is on the channel. */
  present: boolean;
  /** Whether the person was seen since watching started. */
  seenLive: boolean;
  /** When the last sign of life arrived, by this device's clock; 0 if none did. */
  heardAt: number;
  /** Counts the requests of the person's device to ask the server again. */
  changes?: number;
}

/** The last report from the server. */
interface KnownPresence {
  online: boolean;
  /** When the report arrived. */
  at: number;
  /** Whether the person hides their status. */
  hidden: boolean;
}

const RETRIES = [30_000, 120_000, 600_000] as const;

export const retryDelay = (failures: number): number => RETRIES[Math.min(Math.max(failures, 1), 3) - 1]!;

export const heardAtForJoin = (beforeFirstSync: boolean, now: number): number =>
  beforeFirstSync ? now - LIVE_TTL_MS + FIRST_CONFIRM_MS : now;

/** `recheckIn`: ms after which the result may change even without new events. */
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

/** The later of the server's time and the last sign of life; null for people who hide it. */
export function lastSeenAt(known: string | null | undefined, view: PresenceView | undefined): string | null {
  if (!known) return null;
  if (!view?.seenLive || !view.heardAt || toMs(known) >= view.heardAt) return known;
  return new Date(view.heardAt).toISOString();
}
