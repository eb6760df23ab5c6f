/** Selects the messages that are sent along with a report. */

import type { ReportEvidenceLine } from '@/features/reporting';
import { cutText } from '@/foundation/text/cutText';
import type { Message } from '@/messaging/types';
import { wordsOf } from '../menus/messageActions';
import type { OpenChat } from '../state/chatState';

const LONGEST = 300;
const MOST_LINES = 12;
const SAYS_NOTHING: ReadonlySet<string> = new Set(['deleted', 'system', 'call']);

/** Whether the message has content that can be reported. */
export const isEvidence = ({ kind, pending }: Message): boolean => !SAYS_NOTHING.has(kind) && !pending;

export const evidenceOf = (message: Message, chat: Pick<OpenChat, 't' | 'lang' | 'myId'>): ReportEvidenceLine => ({
  t: cutText(wordsOf(message, chat), LONGEST),
  me: message.sender_id === chat.myId,
  at: message.created_at,
});

/** The newest messages of the chat, in chat order. */
export const recentLines = (chat: Pick<OpenChat, 't' | 'lang' | 'myId' | 'messages'>): ReportEvidenceLine[] =>
  (chat.messages ?? [])
    .filter(isEvidence)
    .slice(0, MOST_LINES)
    .map((message) => evidenceOf(message, chat))
    .reverse();
