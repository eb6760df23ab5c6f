/** Entries of the call log, as the backend returns them, and the texts of their rows. */
import type { Dictionary } from '@/i18n/en';
import { isolateNumber } from '@/i18n/isolateNumber';
import type { Lang } from '@/i18n/languages';
import { clock, shortWhen, toMs } from '@/i18n/times';
import type { IsoTime } from '@/messaging/types';
import { formatPhone } from '@/session/phoneNumbers';

export interface CallLogEntry {
  id: string;
  conversation_id: string;
  caller: string;
  video: boolean;
  /** The outcome for this user: a group call that others answered may still be missed for this user. */
  status: string;
  created_at: IsoTime;
  answered_at: IsoTime | null;
  ended_at: IsoTime | null;
  is_group: boolean;
  title: string | null;
  other_id: string | null;
  other_name: string | null;
  other_phone: string | null;
  photo_path: string | null;
  /** Someone in the call invited the user, who isn't a member of its chat. */
  invited: boolean;
}

type Direction = 'outgoing' | 'missed' | 'declined' | 'incoming';

export function directionOf({ caller, status, answered_at }: CallLogEntry, myId: string): Direction {
  if (caller === myId) return 'outgoing';
  if (!answered_at && (status === 'missed' || status === 'cancelled')) return 'missed';
  return status === 'declined' ? 'declined' : 'incoming';
}

const WORDS = {
  outgoing: 'callOutgoing',
  missed: 'callMissedShort',
  declined: 'callDeclinedShort',
  incoming: 'callIncoming',
} as const;

export function lengthText({ answered_at, ended_at }: Pick<CallLogEntry, 'answered_at' | 'ended_at'>): string {
  const seconds = answered_at && ended_at ? Math.round((toMs(ended_at) - toMs(answered_at)) / 1000) : 0;
  if (seconds <= 0) return '';
  if (seconds < 60) return `${seconds} s`;
  if (seconds < 3600) return `${Math.round(seconds / 60)} min`;
  return `${Math.floor(seconds / 3600)} h ${String(Math.floor((seconds % 3600) / 60)).padStart(2, '0')}`;
}

export const entryName = ({ is_group, title, other_name, other_phone }: CallLogEntry): string =>
  (is_group ? title : other_name || (other_phone && formatPhone(other_phone))) || '';

/** The direction and the duration of the call. */
export const detailText = (entry: CallLogEntry, myId: string, t: Dictionary): string =>
  [t[WORDS[directionOf(entry, myId)]], isolateNumber(lengthText(entry))].filter(Boolean).join(' · ');

export function timeText({ created_at }: CallLogEntry, lang: Lang, t: Dictionary): string {
  const when = shortWhen(created_at, lang, t.yesterday);
  return when.includes(':') ? when : `${when}, ${clock(created_at)}`;
}
