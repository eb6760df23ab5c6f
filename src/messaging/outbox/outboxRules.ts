/** What decides in the outbox: whose a job is, which one is next, and what a failure means. */
import { UploadError } from '@/media/upload';
import type { IsoTime, Message, OutboxJob } from '../types';

/** Messages of an account that is not signed in wait so long for it to come back. */
export const KEEP_SIGNED_OUT_DAYS = 60;
export const MAX_TRIES = 400;
const UPLOADS_AT_ONCE = 2;
const WAITS_S = [1, 2, 4, 8, 12, 15, 20];
const DAY_MS = 86_400_000;

type Uid = string | null | undefined;

/** The account whose messages are shown and sent now; nobody while the keys are another one's. */
export const currentOwner = (active: Uid, ringUser: Uid): string | null =>
  active && ringUser && active !== ringUser ? null : active || ringUser || null;

export function ownerForNew(sender: Uid, owner: string | null): string | null {
  const wanted = sender || owner;
  return wanted && (!owner || owner === wanted) ? wanted : null;
}

export const ownedBy = (job: OutboxJob, owner: string | null): boolean => !!owner && job.owner === owner;

/** Sorts out what an account finds in the queue. Jobs without an owner come from old versions of the app. */
export function claimJobs(jobs: readonly OutboxJob[], owner: string, now: number) {
  const keep: OutboxJob[] = [];
  const dropped: OutboxJob[] = [];
  let changed = false;
  const isTooOld = ({ msg }: OutboxJob) => now - Date.parse(msg.created_at) > KEEP_SIGNED_OUT_DAYS * DAY_MS;
  for (const job of jobs) {
    if (job.owner === owner || (job.owner && !isTooOld(job))) keep.push(job);
    else if (!job.owner && job.msg.sender_id === owner) {
      keep.push({ ...job, owner });
      changed = true;
    } else dropped.push(job);
  }
  return { keep, dropped, changed: changed || dropped.length > 0 };
}

export function orphanDirs(folders: readonly string[], jobs: readonly OutboxJob[]): string[] {
  const ids = new Set(jobs.map(({ id }) => id));
  return folders.filter((name) => !ids.has(name));
}

/** The message brings a file of this device; what is forwarded lies on the backend already. */
export const hasOwnFile = ({ msg, copy }: OutboxJob): boolean => !!msg.localUri && !msg.media_path && !copy;
export const isUpload = (job: OutboxJob): boolean => hasOwnFile(job) && !job.mediaPath;

/** It was sent from a preview, which stays open until the file is the outbox's. */
export const wasPreviewed = ({ msg }: OutboxJob): boolean =>
  (msg.kind === 'image' || msg.kind === 'video') && !msg.meta?.round;

export const metaOf = (job: OutboxJob) => job.meta ?? job.msg.meta ?? {};

/** `savesData`: large files wait for Wi-Fi now. Small ones that belong to the talk go at once. */
export function waitsForWifi(job: OutboxJob, savesData: boolean): boolean {
  const { kind, meta } = job.msg;
  if (!savesData || job.failed || job.anyNetwork || !isUpload(job)) return false;
  return kind !== 'voice' && !meta?.sticker && !meta?.round;
}

/** Files chosen together reach the outbox within this time, in ms. */
const TOGETHER_MS = 100;
const TRIES_AWAITED = 3;

/**
 * Whether a message that is ready lets this file go first, because it was chosen in the same moment, or because both come from
 * a time without a network, whose messages arrive in the order of writing. Whoever has a network wants a text to be there at
 * once, and nobody waits for a film, for what was stopped or for what fails again and again.
 */
function goesAfter(job: OutboxJob, file: OutboxJob, savesData: boolean): boolean {
  if (file.conv !== job.conv || file.failed || file.paused || file.tries >= TRIES_AWAITED) return false;
  const ahead = Date.parse(job.msg.created_at) - Date.parse(file.msg.created_at);
  if (ahead <= 0 || waitsForWifi(file, savesData)) return false;
  if (hasOwnFile(job) && ahead < TOGETHER_MS) return true;
  return !!job.offline && !!file.offline && file.msg.kind !== 'video' && file.msg.kind !== 'file';
}

/**
 * The time that gives a new message its place in the queue. Phones set their clocks when they find a network: what waits from
 * before must stay ahead, though it now seems to lie in the future.
 */
export function timeInQueue(
  { conversation_id, created_at }: Pick<Message, 'conversation_id' | 'created_at'>,
  jobs: readonly OutboxJob[],
  now: number,
): IsoTime {
  let latest = created_at;
  for (const { conv, failed, msg } of jobs) {
    if (conv === conversation_id && !failed && msg.created_at > latest) latest = msg.created_at;
  }
  const time = Date.parse(latest);
  return latest !== created_at && time > now ? new Date(time + 1).toISOString() : created_at;
}

/** How the screens see a job. */
export function viewOf(job: OutboxJob, savesData: boolean, progress?: number): Message {
  return {
    ...job.msg,
    media_path: job.mediaPath ?? job.msg.media_path,
    meta: job.meta ?? job.msg.meta,
    pending: !job.failed,
    failed: !!job.failed,
    progress,
    waitWifi: waitsForWifi(job, savesData) || undefined,
    paused: job.paused || undefined,
  };
}

interface Moment {
  now: number;
  savesData: boolean;
  isBusy(job: OutboxJob): boolean;
}

/**
 * Which of one account's jobs begin now, and when the next one will be due. Messages of a chat are stored one after the other,
 * so that they stay in order; uploads run beside them, and an answer waits for what it answers.
 */
export function nextJobs(jobs: readonly OutboxJob[], { now, savesData, isBusy }: Moment) {
  const start: OutboxJob[] = [];
  let lookAgainAt = Number.POSITIVE_INFINITY;
  const byId = new Map(jobs.map((job) => [job.id, job]));
  const chatsAtWork = new Set<string>();
  const files = jobs.filter(isUpload);
  let uploads = files.filter(isBusy).length;

  const isHeldBack = (job: OutboxJob): boolean => {
    if (job.retract) return false;
    if (job.failed || job.paused) return true;
    const parent = byId.get(job.msg.reply_to ?? '');
    if (parent && !parent.sent && !parent.failed && !parent.retract) return true;
    if (isUpload(job)) return waitsForWifi(job, savesData);
    if (files.some((file) => goesAfter(job, file, savesData))) {
      // Later texts stay behind this one, though not behind a photo that waits for the film beside it.
      if (!hasOwnFile(job)) chatsAtWork.add(job.conv);
      return true;
    }
    if (chatsAtWork.has(job.conv)) return true;
    chatsAtWork.add(job.conv);
    return false;
  };

  const byTime = (a: OutboxJob, b: OutboxJob) => {
    if (a.msg.created_at === b.msg.created_at) return 0;
    return a.msg.created_at < b.msg.created_at ? -1 : 1;
  };
  for (const job of [...jobs].sort(byTime)) {
    if (isHeldBack(job) || isBusy(job)) continue;
    // A longer wait than any that is set comes from a clock that was set back since.
    if (job.next > now && job.next <= now + waitAfter(MAX_TRIES)) {
      lookAgainAt = Math.min(lookAgainAt, job.next);
      continue;
    }
    if (isUpload(job)) {
      if (uploads >= UPLOADS_AT_ONCE) continue;
      uploads += 1;
    }
    start.push(job);
  }
  return { start, lookAgainAt };
}

/** The wait in ms after so many failed attempts. */
export const waitAfter = (tries: number): number => 1000 * WAITS_S[Math.min(tries, WAITS_S.length) - 1]!;

const textOf = (error: unknown): string => String((error as Error | undefined)?.message ?? error);

/** The classes of database errors that speak of the database's own trouble. */
const PASSING = /^(08|40|53|54|55|57|58|XX)/;
const DATABASE_CODE = /^(?!PGRST)[0-9A-Z]{5}$/;

/** The backend is in trouble itself: its database, or the gateway, whose answer is a page and no error. */
export function isPassing(error: unknown): boolean {
  const { name, code } = (error ?? {}) as { name?: unknown; code?: unknown };
  if (typeof code === 'string' && code) return PASSING.test(code) || /^PGRST[03]/.test(code);
  return name === 'PostgrestError';
}

const NOT_ALLOWED = /row-level security|not allowed|cannot send/i;
export const CANNOT_LOCK = /is locked but the message cannot be/i;

/** An upload is refused so also while the token is being renewed; after so many attempts it is meant. */
const REFUSALS_BELIEVED = 5;

/** Whether another attempt would end the same way. `tries` counts the one that failed now. */
export function isPermanent(error: unknown, tries: number): boolean {
  const text = textOf(error);
  if (error instanceof UploadError) {
    const { status } = error;
    if (NOT_ALLOWED.test(text)) return tries >= REFUSALS_BELIEVED;
    if (status < 400 || status > 499) return false;
    return status === 413 || (![401, 403, 408, 425, 429].includes(status) && !/jwt|token|auth|expired/i.test(text));
  }
  const code = (error as { code?: unknown } | undefined)?.code;
  if (typeof code === 'string' && DATABASE_CODE.test(code)) return !PASSING.test(code);
  return /missing file|no such file|does not exist|too big/i.test(text) || CANNOT_LOCK.test(text);
}

/** The reason as it is kept in the job. */
export const whyOf = (error: unknown): string => textOf(error).slice(0, 200);

export const maySendNoMore = (error: unknown): boolean =>
  (error as { code?: unknown } | undefined)?.code === '42501' || NOT_ALLOWED.test(textOf(error));
