/**
 * What changed rows of a chat and its members mean for the details on the screen. Only the marks of who has read what move
 * often; for all else the details are loaded again.
 */
import { ms } from '../mergeMessages';
import type { ChatDetails, ChatMember, IsoTime, MemberRow } from '../types';

/** A member's row as the live feed tells it; a column may be missing. */
export interface ChangedMember extends MemberRow {
  role?: string;
  nickname?: string | null;
  notif_sound?: string | null;
  receipts?: string | null;
  restricted_until?: IsoTime | null;
  /** Wrote something here; until then the others do not see the phone number. */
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

/** The one text for values that say the same: off, empty and missing are one, and keys have no order. */
function plain(value: unknown): string {
  if (!value) return '';
  if (typeof value !== 'object') return String(value);
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
  return entries.map((entry) => entry.join('=')).join();
}

const differ = (told: unknown, held: unknown): boolean => told !== undefined && plain(told) !== plain(held);
const differInTime = (told: IsoTime | null | undefined, held: IsoTime | null): boolean =>
  told !== undefined && ms(told) !== ms(held);

/** A restriction that is over is none. */
function differInLimit(told: IsoTime | null | undefined, held: IsoTime | null, now: number): boolean {
  const until = (time: IsoTime | null) => (ms(time) > now ? ms(time) : 0);
  return told !== undefined && until(told) !== until(held);
}

function differForMe(row: ChangedMember, me: ChatDetails['me'], now: number): boolean {
  return (
    differInTime(row.muted_until, me.mutedUntil) ||
    differInTime(row.pinned_at, me.pinnedAt) ||
    differInTime(row.cleared_at, me.clearedAt) ||
    differ(row.archived, me.archived) ||
    differ(row.notif_sound, me.notifSound) ||
    differ(row.receipts, me.receipts) ||
    differInLimit(row.restricted_until, me.restrictedUntil, now)
  );
}

/** How far the member is now; the very same member when nowhere further. */
function moved(member: ChatMember, { last_read_at, last_delivered_at }: ChangedMember): ChatMember {
  // Without a time so far it may be hidden: only the backend knows.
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
  /** What the member's last row said of having spoken. */
  spokeBefore: boolean | undefined;
  now: number;
}

/** The very same details when nothing changed; null when only the backend can tell. */
export function applyMemberRow(
  details: ChatDetails,
  row: ChangedMember,
  { myId, spokeBefore, now }: Context,
): ChatDetails | null {
  const member = details.members.find(({ id }) => id === row.user_id);
  if (!member || differ(row.role, member.role) || differ(row.nickname, member.nickname)) return null;
  const isMe = member.id === myId;
  const spokeNow = row.spoke && (spokeBefore === false || (spokeBefore === undefined && !isMe && !member.phone));
  if (spokeNow) return null;
  if (isMe && differForMe(row, details.me, now)) return null;
  const isForAdmins = !isMe && details.me.role === 'admin';
  if (isForAdmins && differInLimit(row.restricted_until, member.restrictedUntil, now)) return null;

  const next = moved(member, row);
  if (next === member) return details;
  return { ...details, members: details.members.map((other) => (other === member ? next : other)) };
}

export const chatDiffers = (details: ChatDetails, row: ChangedChat): boolean =>
  // Other chats are named after whom they are with.
  (details.isGroup && differ(row.title, details.title)) ||
  differ(row.description, details.description) ||
  differ(row.notice, details.notice) ||
  differ(row.photo_path, details.photoPath) ||
  differ(row.admins_only, details.adminsOnly) ||
  differ(row.approve_joins, details.approveJoins) ||
  differ(row.adv_privacy, details.advPrivacy) ||
  differ(row.disappear_secs, details.disappearSecs) ||
  differ(row.owner, details.owner) ||
  differ(row.perms, details.perms) ||
  (row.community_id !== undefined && !!row.community_id !== details.inCommunity);
