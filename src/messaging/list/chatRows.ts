/**
 * Rules that update the rows of the chat list after an event, without loading the list again. A rule sets `refresh`
 * when only the server knows the result, and returns the same rows when nothing changed.
 */
import { ms } from '../mergeMessages';
import type { ChatListRow, IsoTime, MemberRow, Message } from '../types';

/** What the list shows of a message. */
export interface Preview {
  body: string;
  /** This device could not decrypt the message. */
  locked?: boolean;
  exposed?: boolean;
  auto?: boolean;
  round?: boolean;
}

export interface RowsChange {
  rows: ChatListRow[];
  refresh: boolean;
}

/** Up to when the other members of a chat have read and received messages, by user id, in ms. */
type Ticks = ReadonlyMap<string, { read: number; delivered: number }>;

const pinKey = ({ pinned_at }: ChatListRow) => (pinned_at ? ms(pinned_at) : -1);

/** Pinned chats first, then those with unsent messages, then the newest. */
export function sortChats(rows: readonly ChatListRow[]): ChatListRow[] {
  return rows
    .map((row) => ({ row, pin: pinKey(row), pending: row.pending ? 1 : 0, at: ms(row.last_at) }))
    .sort((a, b) => b.pin - a.pin || b.pending - a.pending || b.at - a.at)
    .map(({ row }) => row);
}

type RowFields = { [Key in keyof ChatListRow]?: ChatListRow[Key] };

/** Changes these fields of one row; undefined removes a field. */
function change(rows: ChatListRow[], row: ChatListRow, fields: RowFields): ChatListRow[] {
  const keys = Object.keys(fields) as (keyof ChatListRow)[];
  if (keys.every((key) => row[key] === fields[key])) return rows;
  const next = { ...row, ...fields };
  for (const key of keys) if (next[key] === undefined) delete next[key];
  return rows.map((other) => (other === row ? next : other));
}

const sorted = (rows: ChatListRow[], before: ChatListRow[]) => (rows === before ? before : sortChats(rows));

const rowOf = (rows: readonly ChatListRow[], conv: string) => rows.find((row) => row.conversation_id === conv);

const shown = ({ body, locked, exposed, auto, round }: Preview): RowFields => ({
  last_body: locked ? '' : body,
  last_locked: locked ? true : undefined,
  last_exposed: exposed ? true : undefined,
  last_auto: auto ? true : undefined,
  last_round: round ? true : undefined,
});

const hasNews = (row: ChatListRow): boolean => Number(row.unread) > 0 || row.marked_unread || row.mentioned;

export function applyNewMessage(
  rows: ChatListRow[],
  message: Message,
  preview: Preview,
  context: { myId: string; reading: string | null | undefined; senderName?: string | null; sentHere?: boolean },
): RowsChange {
  const row = rowOf(rows, message.conversation_id);
  if (!row) return { rows, refresh: true };
  if (row.last_id === message.id || ms(message.created_at) < ms(row.last_at)) return { rows, refresh: false };

  const { myId, reading, senderName, sentHere } = context;
  const kind = message.kind ?? 'text';
  const fromOther = message.sender_id !== myId;
  const isNotice = kind === 'system' || kind === 'call';
  const isReading = reading === row.conversation_id;
  const isOwn = !fromOther && !isNotice;
  const read = isOwn && isReading;
  // A message from another device means that the user has read the chat there, but a scheduled one doesn't, and only
  // the backend can tell them apart. Messages sent here may have been delayed offline while others wrote, and automatic
  // replies of a shop don't mean that anything was read.
  const mayBeRead = isOwn && !isReading && !sentHere && !message.meta?.auto && hasNews(row);
  const unseen = fromOther && !isReading;
  const counts = unseen && !isNotice && kind !== 'deleted';
  const mentionsMe = unseen && !!message.mentions?.includes(myId);
  const next = change(rows, row, {
    ...shown(preview),
    last_id: message.id,
    last_kind: kind,
    last_sender: message.sender_id,
    last_sender_name: fromOther ? (senderName ?? null) : row.last_sender_name,
    last_at: message.created_at,
    last_expires_at: message.expires_at ?? null,
    unread: read ? 0 : (Number(row.unread) || 0) + (counts ? 1 : 0),
    mentioned: !read && (row.mentioned || mentionsMe),
    marked_unread: !read && row.marked_unread,
  });
  return {
    rows: sorted(next, rows),
    refresh: kind === 'system' || mayBeRead || (fromOther && row.is_group && !senderName && !isNotice),
  };
}

/** Marks a chat as read up to this time. If it has newer messages, only the server knows how many are unread. */
export function applyRead(rows: ChatListRow[], conv: string, upTo: IsoTime | null | undefined): RowsChange {
  const row = rowOf(rows, conv);
  if (!row || !hasNews(row)) return { rows, refresh: false };
  if (ms(row.last_at) > ms(upTo)) return { rows, refresh: true };
  return { rows: change(rows, row, { unread: 0, marked_unread: false, mentioned: false }), refresh: false };
}

/** Updates the preview when the last message changed. Deleting any message can change the unread count. */
export function applyChangedMessage(rows: ChatListRow[], message: Message, preview: Preview): RowsChange {
  const row = rowOf(rows, message.conversation_id);
  if (!row) return { rows, refresh: false };
  const refresh = message.kind === 'deleted' && row.unread > 0;
  // With another sender, it is the backend's doing: the row would show their words below the name of the first one.
  if (row.last_id !== message.id || row.last_sender !== message.sender_id) return { rows, refresh };
  const last_expires_at = message.expires_at === undefined ? row.last_expires_at : message.expires_at;
  const fields = { ...shown(preview), last_kind: message.kind ?? row.last_kind, last_expires_at };
  return { rows: change(rows, row, fields), refresh };
}

const isExpired = (row: ChatListRow, now: number) => !!row.last_expires_at && ms(row.last_expires_at) <= now;

/** Removes last messages that have disappeared. Only the backend knows the ones before them. */
export function dropExpired(rows: ChatListRow[], now: number): RowsChange {
  const none = { last_id: null, last_body: '', last_kind: null, last_sender: null, last_expires_at: null };
  const expired = rows.filter((row) => isExpired(row, now));
  const next = expired.reduce(
    (all, row) => change(all, row, { ...none, last_locked: undefined, last_exposed: undefined }),
    rows,
  );
  return { rows: next, refresh: expired.length > 0 };
}

/** Infinity when no last message disappears. */
export const nextExpiry = (rows: readonly ChatListRow[]): number =>
  Math.min(...rows.map((row) => (row.last_expires_at ? ms(row.last_expires_at) : Number.POSITIVE_INFINITY)));

/** Applies a change that the user made to a chat, perhaps on another device. */
export function applyMyMember(rows: ChatListRow[], member: MemberRow): RowsChange {
  const row = rowOf(rows, member.conversation_id);
  if (!row) return { rows, refresh: !member.hidden };
  const lastAt = ms(row.last_at);
  const cleared = !!member.cleared_at && !!row.last_id && ms(member.cleared_at) >= lastAt;
  if (member.hidden || cleared) return { rows, refresh: true };

  const fields: RowFields = {};
  if (member.pinned_at !== undefined) fields.pinned_at = member.pinned_at;
  if (member.muted_until !== undefined) fields.muted_until = member.muted_until;
  if (typeof member.archived === 'boolean') fields.archived = member.archived;
  if (typeof member.marked_unread === 'boolean') fields.marked_unread = member.marked_unread;
  const readAll = !!member.last_read_at && ms(member.last_read_at) >= lastAt;
  if (readAll) Object.assign(fields, { unread: 0, mentioned: false });
  return {
    rows: sorted(change(rows, row, fields), rows),
    refresh: !!member.last_read_at && !readAll && (row.unread > 0 || row.mentioned),
  };
}

/** Updates the ticks of the user's last message after another member has received or read messages. */
export function applyOtherMember(rows: ChatListRow[], member: MemberRow, myId: string, ticks: Ticks): RowsChange {
  const row = rowOf(rows, member.conversation_id);
  if (!member.user_id || member.user_id === myId || row?.last_sender !== myId) return { rows, refresh: false };
  const lastAt = ms(row.last_at);
  const delivered = ms(row.other_last_delivered_at);

  if (!row.is_group) {
    const fields: RowFields = {};
    if (ms(member.last_delivered_at) > delivered) fields.other_last_delivered_at = member.last_delivered_at;
    // Without a read time so far, read receipts may be off. Only the server knows.
    if (row.other_last_read_at && ms(member.last_read_at) > ms(row.other_last_read_at)) {
      fields.other_last_read_at = member.last_read_at;
    }
    return { rows: change(rows, row, fields), refresh: false };
  }

  const everybody = ticks.size > 0 && ticks.size >= row.member_count - 1;
  if (!everybody) return { rows, refresh: !!member.last_read_at && ms(member.last_read_at) >= lastAt };
  const all = [...ticks.values()];
  const deliveredToAll = Math.min(...all.map((tick) => Math.max(tick.delivered, tick.read)));
  const readByAll = Math.min(...all.map((tick) => tick.read));
  const showsRead = !!row.other_last_read_at && ms(row.other_last_read_at) >= lastAt;
  return {
    rows:
      deliveredToAll > delivered
        ? change(rows, row, { other_last_delivered_at: new Date(deliveredToAll).toISOString() })
        : rows,
    refresh: !showsRead && readByAll >= lastAt,
  };
}

/** Ids of the chats whose ticks may still change, in a stable order. */
export function waitingForTicks(rows: readonly ChatListRow[], myId: string, limit = 100): string[] {
  return rows
    .filter((row) => {
      if (row.last_sender !== myId || !row.last_kind || ['system', 'call', 'deleted'].includes(row.last_kind))
        return false;
      const reached = (time: string | null) => !!time && ms(time) >= ms(row.last_at);
      if (reached(row.other_last_read_at)) return false;
      // Without a read time, the other person may hide it. A group's row gets one only when it is loaded again.
      return !reached(row.other_last_delivered_at) || !!row.other_last_read_at || row.is_group;
    })
    .sort((a, b) => ms(b.last_at) - ms(a.last_at))
    .slice(0, limit)
    .map((row) => row.conversation_id)
    .sort();
}

/** Shows the latest unsent or just sent message of each chat as its last one. */
export function withPending(rows: ChatListRow[], overlay: ReadonlyMap<string, Message>, myId: string): ChatListRow[] {
  let next = rows;
  for (const row of overlay.size ? rows : []) {
    const message = overlay.get(row.conversation_id);
    if (!message) continue;
    next = change(next, row, {
      ...shown({ body: message.body, round: !!message.meta?.round }),
      last_id: message.id,
      last_kind: message.kind ?? 'text',
      last_sender: myId,
      last_at: ms(message.created_at) > ms(row.last_at) ? message.created_at : row.last_at,
      last_expires_at: null,
      // These times are about earlier messages. With a slow clock on this device, the new one would look read.
      other_last_read_at: null,
      other_last_delivered_at: null,
      pending: message.failed ? 'failed' : message.pending ? 'sending' : undefined,
    });
  }
  return sorted(next, rows);
}
