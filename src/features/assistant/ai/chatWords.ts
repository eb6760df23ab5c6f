/**
 * Selects the chat content that is sent to the AI. Messages that are deleted, unsent, expired, undecrypted or view-once
 * never leave the phone. Other people wrote the message bodies, so the code here must cope with malformed ones.
 */

import { parseEvent, parsePoll, textOf } from '@/bubbles/contents';
import { serverNow } from '@/foundation/backend/backend';
import { cutText } from '@/foundation/text/cutText';
import { plainText } from '@/foundation/text/richText';
import type { Dictionary } from '@/i18n/en';
import { clockOf, toMs } from '@/i18n/times';
import type { Message } from '@/messaging/types';

/** Labels that replace content other than text. */
type KindLabels = Pick<Dictionary, 'photo' | 'video' | 'voiceMessage' | 'document' | 'poll' | 'event' | 'location'>;

interface ChatTranscript {
  /** One line per message, oldest first. */
  text: string;
  count: number;
}

export interface ReplyLine {
  me: boolean;
  /** Sender's first name. Only for other people's messages in groups. */
  name?: string;
  text: string;
}

type NameOf = (userId: string) => string;

const TRANSCRIPT = { lines: 150, length: 24_000, line: 800 };
const REPLY = { lines: 12, length: 4000, line: 600, name: 30 };

function wordsOf({ kind, body, meta }: Message, labels: KindLabels): string {
  switch (kind) {
    case 'text':
      return plainText(body);
    case 'image':
      return `[${labels.photo}] ${plainText(body)}`;
    case 'video':
      return `[${labels.video}] ${plainText(body)}`;
    case 'voice':
      return `[${labels.voiceMessage}]`;
    case 'file':
      return `[${labels.document}: ${textOf(meta?.name)}]`;
    case 'location':
      return `[${labels.location}]`;
    case 'poll': {
      const poll = parsePoll(body);
      return poll ? `[${labels.poll}] ${poll.q}: ${poll.o.filter(Boolean).join(' / ')}` : '';
    }
    case 'event': {
      const event = parseEvent(body);
      return event ? `[${labels.event}] ${event.title} (${new Date(event.at).toLocaleString()})` : '';
    }
    default:
      return '';
  }
}

/** The message as a single line. Empty when the message must stay on the phone or has no text. */
function lineText(message: Message, labels: KindLabels): string {
  const { deleted_at, view_once, pending, failed, expires_at, e2e, body } = message;
  const isGone = !!deleted_at || (!!expires_at && toMs(expires_at) <= serverNow());
  const isLocked = e2e === 'fail' || body?.startsWith('e2e1:');
  if (isGone || isLocked || view_once || pending || failed) return '';
  return wordsOf(message, labels).replace(/\s+/g, ' ').trim();
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

function timeOf(ms: number): string {
  const at = new Date(ms);
  return `${twoDigits(at.getDate())}/${twoDigits(at.getMonth() + 1)} ${clockOf(at)}`;
}

/** `messages` are newest first. Stops at the first message over the limit, so the transcript has no gaps. */
export function buildTranscript(messages: readonly Message[], nameOf: NameOf, labels: KindLabels): ChatTranscript {
  const lines: string[] = [];
  let length = 0;
  for (const message of messages) {
    if (lines.length === TRANSCRIPT.lines) break;
    const text = cutText(lineText(message, labels), TRANSCRIPT.line);
    const sentAt = toMs(message.created_at);
    if (!text || Number.isNaN(sentAt)) continue;
    const line = `[${timeOf(sentAt)}] ${nameOf(message.sender_id) || '?'}: ${text}`;
    if (length + line.length > TRANSCRIPT.length) break;
    length += line.length + 1;
    lines.push(line);
  }
  return { text: lines.reverse().join('\n'), count: lines.length };
}

/** The latest messages as context for a suggested reply, oldest first. */
export function replyLines(
  messages: readonly Message[],
  myId: string,
  nameOf: NameOf,
  labels: KindLabels,
  inGroup: boolean,
): ReplyLine[] {
  const lines: ReplyLine[] = [];
  let length = 0;
  for (const message of messages) {
    if (lines.length === REPLY.lines) break;
    const text = cutText(lineText(message, labels), REPLY.line);
    if (!text) continue;
    length += text.length;
    if (length > REPLY.length) break;
    const me = message.sender_id === myId;
    const [name = ''] = nameOf(message.sender_id).trim().split(/\s/, 1);
    lines.push({ me, ...(inGroup && !me && { name: cutText(name, REPLY.name) || '?' }), text });
  }
  return lines.reverse();
}

/**
 * ID of the message to suggest a reply for: the newest one, if someone else wrote it and it has text. Null otherwise.
 */
export function canSuggestReply(messages: readonly Message[], myId: string, labels: KindLabels): string | null {
  const newest = messages[0];
  if (!newest?.sender_id || !myId || newest.sender_id === myId) return null;
  return lineText(newest, labels) ? newest.id : null;
}
