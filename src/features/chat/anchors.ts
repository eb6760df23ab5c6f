/** Where a chat was left: worked out once, when what came meanwhile is there. */
import { useRef } from 'react';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { OpenChat } from './chatState';

export interface Anchors {
  /** How many messages were unread. */
  count: number;
  /** The oldest of them, above which the line stands. */
  first: string | null;
  /** The newest of them that mentions the user. */
  mention: string | null;
}

const NONE: Anchors = { count: 0, first: null, mention: null };
const UNCOUNTED: ReadonlySet<string> = new Set(['system', 'call', 'deleted']);

const counts = ({ sender_id, kind, deleted_at }: Message, myId: string) =>
  sender_id !== myId && !deleted_at && !UNCOUNTED.has(kind);

/** `messages` stand newest first; `count` of them are unread. */
export function anchorsOf(messages: readonly Message[], myId: string, count: number): Anchors {
  const unread = messages.filter((message) => counts(message, myId)).slice(0, count);
  const mention = unread.find(({ mentions }) => mentions?.includes(myId));
  return { count, first: unread.at(-1)?.id ?? null, mention: mention?.id ?? null };
}

/**
 * `unread` is what the list of chats had counted; null when a notification opened the chat before there was a list: then the
 * time up to which the user has read tells.
 */
export function useAnchors({ room, messages, members, myId }: OpenChat, unread: number | null): Anchors {
  const found = useRef<Anchors>(null);
  if (!found.current && messages && room.serverLoaded && (unread !== null || room.details)) {
    const readUpTo = ms(members.find(({ id }) => id === myId)?.lastReadAt);
    const isNew = (message: Message) => counts(message, myId) && ms(message.created_at) > readUpTo;
    found.current = anchorsOf(messages, myId, unread ?? messages.filter(isNew).length);
  }
  return found.current ?? NONE;
}
