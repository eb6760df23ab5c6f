/**
 * Applies changed rows of a chat and its members to the details on the screen. Only read and delivery times change
 * often; after any other change the details are loaded again.
 */
import { ms } from '../mergeMessages';
import type { ChatDetails, ChatMember, IsoTime, MemberRow } from '../types';

/** What changed of a member. */
export interface ChangedMember extends MemberRow {
  role?: string;
  nickname?: string | null;
  notif_sound?: string | null;
  receipts?: string | null;
  restricted_until?: IsoTime | null;
  /** Whether the member has written in this chat. Until then the others don't see the member's phone number. */
  spoke?: boolean;
}

export interface ChangedChat {
  id: string;
  title?: string | null;
  description?: string | null;
  notice?: string | null;
  photo_path?: string | null;
  admins_only?: boolean | null;
  approve_joins?: boolean | null;
  adv_privacy?: boolean | null;
  disappear_secs?: number | null;
  owner?: string | null;
  perms?: ChatDetails['perms'] | null;
  community_id?: string | null;
}

/**
 * Converts a value to a string for comparison. False, empty and missing values are equal, and the order of keys doesn't
 * matter.
 */
function plain(value: unknown): string {
  if (!value) return '';
  if (typeof value !== 'object') return String(value);
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
  return entries.map((entry) => entry.join('=')).join();
}

const isDifferent = (incoming: unknown, held: unknown): boolean =>
  incoming !== undefined && plain(incoming) !== plain(held);
const isDifferentTime = (incoming: IsoTime | null | undefined, held: IsoTime | null): boolean =>
  incoming !== undefined && ms(incoming) !== ms(held);

/** An expired restriction counts as none. */
function isDifferentLimit(incoming: IsoTime | null | undefined, held: IsoTime | null, now: number): boolean {
  const until = (time: IsoTime | null) => (ms(time) > now ? ms(time) : 0);
  return incoming !== undefined && until(incoming) !== until(held);
}

function isDifferentForMe(row: ChangedMember, me: ChatDetails['me'], now: number): boolean {
  return (
    isDifferentTime(row.muted_until, me.mutedUntil) ||
    isDifferentTime(row.pinned_at, me.pinnedAt) ||
    isDifferentTime(row.cleared_at, me.clearedAt) ||
    isDifferent(row.archived, me.archived) ||
    isDifferent(row.notif_sound, me.notifSound) ||
    isDifferent(row.receipts, me.receipts) ||
    isDifferentLimit(row.restricted_until, me.restrictedUntil, now)
  );
}

/** The member with newer read and delivery times; the same object when neither is newer. */
function moved(member: ChatMember, { last_read_at, last_delivered_at }: ChangedMember): ChatMember {
  // Without a read time so far, read receipts may be off. Only the backend knows.
  const hasRead = member.lastReadAt && last_read_at && ms(last_read_at) > ms(member.lastReadAt);
  const hasReceived = last_delivered_at && ms(last_delivered_at) > ms(member.lastDeliveredAt);
  if (!hasRead && !hasReceived) return member;
  return {
    ...member,
    lastReadAt: hasRead ? last_read_at : member.lastReadAt,
    lastDeliveredAt: hasReceived ? last_delivered_at : member.lastDeliveredAt,
  };
}

interface Context {
  myId: string;
  /** The value of `spoke` in the member's previous row. */
  spokeBefore: boolean | undefined;
  now: number;
}

/** Returns the same details when nothing changed, and null when they must be loaded again. */
export function applyMemberRow(
  details: ChatDetails,
  row: ChangedMember,
  { myId, spokeBefore, now }: Context,
): ChatDetails | null {
  const member = details.members.find(({ id }) => id === row.user_id);
  if (!member || isDifferent(row.role, member.role) || isDifferent(row.nickname, member.nickname)) return null;
  const isMe = member.id === myId;
  const spokeNow = row.spoke && (spokeBefore === false || (spokeBefore === undefined && !isMe && !member.phone));
  if (spokeNow) return null;
  if (isMe && isDifferentForMe(row, details.me, now)) return null;
  const isForAdmins = !isMe && details.me.role === 'admin';
  if (isForAdmins && isDifferentLimit(row.restricted_until, member.restrictedUntil, now)) return null;

  const next = moved(member, row);
  if (next === member) return details;
  return { ...details, members: details.members.map((other) => (other === member ? next : other)) };
}

export const chatDiffers = (details: ChatDetails, row: ChangedChat): boolean =>
  // Only groups have a title of their own. Other chats show the name of the other person.
  (details.isGroup && isDifferent(row.title, details.title)) ||
  isDifferent(row.description, details.description) ||
  isDifferent(row.notice, details.notice) ||
  isDifferent(row.photo_path, details.photoPath) ||
  isDifferent(row.admins_only, details.adminsOnly) ||
  isDifferent(row.approve_joins, details.approveJoins) ||
  isDifferent(row.adv_privacy, details.advPrivacy) ||
  isDifferent(row.disappear_secs, details.disappearSecs) ||
  isDifferent(row.owner, details.owner) ||
  isDifferent(row.perms, details.perms) ||
  (row.community_id !== undefined && !!row.community_id !== details.inCommunity);
