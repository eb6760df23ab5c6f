/** What a forwarded message takes along to another chat. */
import { partCount } from '@/media/upload';
import { officialBlock, parseOfficial } from '@/messages/contents';
import { isSettled } from '@/messaging/mergeMessages';
import type { Draft, EnqueueOptions } from '@/messaging/outbox/outbox';
import type { Message } from '@/messaging/types';

const MANY = 4;
export const MOST_CHATS = 5;

const UNSENDABLE: ReadonlySet<string> = new Set(['deleted', 'call', 'system']);

/** A message that did not open has nothing to pass on. */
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
  // The live location is shared with the first chat alone, and what a text answers in private is nobody else's business.
  const { thumb, e2e, pq, live, ...meta } = source.meta ?? {};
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
  // The meta comes from somebody else's device: no other file of the user's may travel along in the place of the thumbnail.
  const isOfChat = String(thumb).startsWith(`${source.conversation_id}/`);
  const parts = partCount(meta.parts);
  return { message, options: { copy: { path: media_path, parts, ...(isOfChat && { thumb }) } } };
}

/** A card of the service's team would look as if the team wrote in that chat too. */
function contentOf({ kind, body }: Message, lang: string): Pick<Message, 'kind' | 'body'> {
  const card = kind === 'official' && parseOfficial(body);
  if (!card) return { kind, body };
  const { t, b } = officialBlock(card, lang);
  return { kind: 'text', body: [t, b].filter(Boolean).join('\n\n') };
}
