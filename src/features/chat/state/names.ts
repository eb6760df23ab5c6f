/** The names of an open chat, of its timer and of its people, and the subtitle that tells what they are doing. */

import type { Dictionary } from '@/i18n/en';
import type { Lang } from '@/i18n/languages';
import { listed } from '@/i18n/listed';
import { smallText } from '@/i18n/smallText';
import { lastSeenText, shortWhen } from '@/i18n/times';
import { displayName, type PersonInfo } from '@/messaging/chatService';
import { goneLabel, isNotesChat, notesLabel } from '@/messaging/list/chatNames';
import type { ChatDetails, ChatListRow, ChatMember } from '@/messaging/types';
import { formatPhone } from '@/session/phoneNumbers';

export const memberName = (member: ChatMember): string => displayName(member) || formatPhone(member.phone);

/** The details decide. Until they are loaded, the row in the chat list does. */
export function isNotes(details: ChatDetails | null, row: ChatListRow | undefined): boolean {
  if (!details) return !!row && isNotesChat(row);
  const { isGroup, title, members } = details;
  return isNotesChat({ is_group: isGroup, title, member_count: members.length, other_name: null, other_phone: null });
}

export function chatTitle(
  details: ChatDetails | null,
  partner: ChatMember | null,
  row: ChatListRow | undefined,
): string {
  if (isNotes(details, row)) return notesLabel();
  const title = details?.isGroup ? details.title : partner && memberName(partner);
  if (title || !(row || details)) return title || '';
  const known = row?.is_group ? row.title : row?.other_name || formatPhone(row?.other_phone);
  return known || (details?.isGroup === false ? goneLabel() : '');
}

/** The time after which messages disappear, in words. */
export function disappearingLabel(secs: number | undefined, t: Dictionary): string {
  if (secs === 86_400) return t.disappear24h;
  if (secs === 604_800) return t.disappear7d;
  return secs === 7_776_000 ? t.disappear90d : t.off;
}

interface Facts {
  details: ChatDetails | null;
  isOutside: boolean;
  isNotes: boolean;
  partner: ChatMember | null;
  partnerInfo: PersonInfo | null;
  typingIds: readonly string[];
  recordingIds: readonly string[];
  nameOf: (userId: string) => string;
}

const MOST_NAMES = 2;

interface Subtitle {
  text: string;
  /** Says the same for a header that is too narrow for the text. */
  short?: string;
  /** Somebody is typing or recording. */
  isBusy: boolean;
}

export function chatSubtitle(facts: Facts, t: Dictionary, lang: Lang): Subtitle {
  const { details, partner, partnerInfo, nameOf } = facts;
  const namesOf = (ids: readonly string[]) => listed(ids.map(nameOf).filter(Boolean).slice(0, MOST_NAMES), lang);
  const recording = namesOf(facts.recordingIds);
  const typing = namesOf(facts.typingIds);
  if (recording) return { text: details?.isGroup ? t.recordingAudioNamed(recording) : t.recordingAudio, isBusy: true };
  if (typing) return { text: details?.isGroup ? t.typingNamed(typing) : t.typing, isBusy: true };

  const quiet = () => {
    if (facts.isNotes) return smallText(lang, 'notesSub');
    // The cached members are those from before the user left.
    if (details?.isGroup) return facts.isOutside ? '' : t.membersCount(details.members.length);
    if (!partnerInfo) return formatPhone(partner?.phone);
    const { last_seen_at, online, phone } = partnerInfo;
    const seen = lastSeenText(last_seen_at, online, lang, t);
    // Shops know their customers only by a code. The phone number stays hidden, even if the seller has it from
    // elsewhere.
    return seen || (details?.kind === 'business' ? '' : formatPhone(phone));
  };
  const seenAt = !details?.isGroup && !partnerInfo?.online && partnerInfo?.last_seen_at;
  const short = seenAt
    ? smallText(lang, 'seenShort').replace('{when}', shortWhen(seenAt, lang, t.yesterday.toLocaleLowerCase(lang)))
    : undefined;
  return { text: quiet(), short, isBusy: false };
}
