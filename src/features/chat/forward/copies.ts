/** Decides what a forwarded message takes to another chat. */

import { officialBlock, parseOfficial } from '@/bubbles/contents';
import { partCount } from '@/media/upload';
import { isSettled } from '@/messaging/mergeMessages';
import type { Draft, EnqueueOptions } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';

const MANY = 4;
export const MOST_CHATS = 5;

const UNSENDABLE: ReadonlySet<string> = new Set(['deleted', 'call', 'system', 'money']);

/** A message that could not be decrypted has no content to forward. */
export const canForward = (message: Message): boolean =>
  isSettled(message) &&
  !UNSENDABLE.has(message.kind) &&
  !message.view_once &&
  !message.meta?.nf &&
  message.e2e !== 'fail';

const timesForwarded = ({ meta, forwarded }: Message): number => Number(meta?.fwd) || (forwarded ? 1 : 0);

/** A message that was forwarded many times can go to only one chat at a time. */
export const mostChats = (messages: readonly Message[]): number =>
  messages.some((message) => timesForwarded(message) >= MANY) ? 1 : MOST_CHATS;

export interface Copy {
  message: Draft;
  options: EnqueueOptions;
}

export function copyFor(
  conv: string,
  source: Message,
  { id, at, lang }: { id: string; at: number; lang: string },
): Copy {
  const { duration_ms = null, width = null, height = null, media_path } = source;
  // A live location is shared only with its original chat, and the quote in a private reply must stay private. The copy of
  // an automatic message is the user's own.
  const { thumb, e2e, pq, live, auto, ...meta } = source.meta ?? {};
  const message: Draft = {
    id,
    conversation_id: conv,
    created_at: new Date(at).toISOString(),
    ...contentOf(source, lang),
    duration_ms,
    width,
    height,
    forwarded: true,
    meta: { ...meta, fwd: timesForwarded(source) + 1 },
  };
  if (!media_path) return { message, options: {} };
  // The meta comes from another person's device. A forged thumbnail path must not send a different file of the user.
  const isOfChat = String(thumb).startsWith(`${source.conversation_id}/`);
  const parts = partCount(meta.parts);
  return { message, options: { copy: { path: media_path, parts, ...(isOfChat && { thumb }) } } };
}

/** Forwarded announcements become plain text: the card would look like a message from the Ruzuvavi team. */
function contentOf({ kind, body }: Message, lang: string): Pick<Message, 'kind' | 'body'> {
  const card = kind === 'official' && parseOfficial(body);
  if (!card) return { kind, body };
  const { t, b } = officialBlock(card, lang);
  return { kind: 'text', body: [t, b].filter(Boolean).join('\n\n') };
}
