/** The statuses of others and of one's own, as the backend has them and as this device can open them. */
import { supabase } from '@/foundation/backend/backend';
import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';
import { contextOf, isLocked, unlockFromPeople } from '@/keys/envelopes';
import { mediaSource } from '@/media/mediaSource';
import { sanitizeContent } from './sanitizeContent';
import type { StatusContent, StatusItem, StatusKind, StatusView } from './types';

export const STATUS_BUCKET = 'status-media';

type Row = Omit<StatusItem, 'content'> & { body: string | null };

function plainContent(body: string | null): StatusContent {
  if (!body) return {};
  try {
    const content: unknown = JSON.parse(body);
    if (typeof content === 'object' && content !== null) return sanitizeContent(content);
  } catch {}
  return { text: body };
}

async function openAll(rows: Row[] | null): Promise<StatusItem[]> {
  const opened = await unlockFromPeople(
    (rows ?? []).map(({ id, user_id, body }) => ({
      text: body ?? '',
      senderId: user_id,
      context: contextOf('status', id),
    })),
  );
  const uid = activeUid();
  return (rows ?? []).map(({ body, ...row }, at) => {
    const item = { ...row, seen: row.seen || seenHere.has(`${uid} ${row.id}`) };
    if (!isLocked(body)) return { ...item, content: plainContent(body) };
    const locked = opened[at];
    return {
      ...item,
      content: locked ? { text: '', ...sanitizeContent({ ...(locked.m as object), text: locked.b }) } : null,
    };
  });
}

/** What is a day old at most and meant for the user, oldest first. What can't be read here has no content. */
export async function statusFeed(): Promise<StatusItem[]> {
  const uid = activeUid();
  const items = await openAll(await callProcedure('status_feed'));
  latest = { uid, items, at: Date.now() };
  return items;
}

let latest: { uid: string | null; items: StatusItem[]; at: number } | undefined;
/** The feed loads again after this time, since others may have posted or deleted statuses. */
const OLD_MS = 300_000;

/**
 * The feed that was read last, for a screen that opens from it without a wait. Only once: what is done there changes what
 * was seen.
 */
export function takeFeed(): StatusItem[] | undefined {
  const taken = latest;
  latest = undefined;
  const isFresh = taken?.uid === activeUid() && Math.abs(Date.now() - taken.at) < OLD_MS;
  return isFresh ? taken.items : undefined;
}

/** The statuses that a person pinned to their profile. */
export async function statusMoments(who: string): Promise<StatusItem[]> {
  const items = await openAll(await callProcedure('status_moments', { who }));
  return items.filter(({ content }) => content);
}

/** File extension, by which players recognise the format. */
export const extOf = (kind: StatusKind, content: StatusContent | null): string =>
  kind !== 'video' ? 'jpg' : content?.au ? 'm4a' : 'mp4';

/** A link, or a file on this device, which is shown through `files.showable`. */
export const statusMedia = ({ kind, content, media_path }: StatusItem): Promise<string> =>
  mediaSource(media_path ?? '', content?.fk, extOf(kind, content), content?.parts, undefined, STATUS_BUCKET);

/** Who saw one of the user's own, the latest first. */
export async function statusViewers(statusId: string): Promise<StatusView[]> {
  const { data } = await supabase
    .from('status_views')
    .select('viewer, viewed_at, reaction')
    .eq('status_id', statusId)
    .order('viewed_at', { ascending: false })
    .throwOnError();
  return data;
}

/** An account and a status each. */
const seenHere = new Set<string>();

/** Never rejects: a status counts as seen on this phone at once, and also when its poster can't be told. */
export function viewStatus(statusId: string, reaction?: string): Promise<void> {
  seenHere.add(`${activeUid()} ${statusId}`);
  return callProcedure('view_status', { sid: statusId, react: reaction ?? null }).catch(() => {});
}
