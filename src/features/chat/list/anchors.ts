/** Where a chat was left: worked out once, when what came meanwhile is there. */
import { useRef } from 'react';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { OpenChat } from '../state/chatState';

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

interface Found {
  anchors: Anchors;
  /** The oldest unread message is loaded: they stay as they are. */
  isWhole: boolean;
  /** The time of the newest unread message, in ms. */
  upTo: number;
  among: readonly Message[];
}

/**
 * `unread` is what the list of chats had counted; null when a notification opened the chat before there was a list: then the
 * time up to which the user has read tells. What comes later moves nothing.
 */
export function useAnchors({ room, messages, members, myId }: OpenChat, unread: number | null): Anchors {
  const found = useRef<Found>(null);
  const held = found.current;
  if (!messages || held?.isWhole || held?.among === messages) return held?.anchors ?? NONE;
  if (!room.serverLoaded || (unread === null && !room.details) || (held && room.isPast)) return held?.anchors ?? NONE;

  const readUpTo = ms(members.find(({ id }) => id === myId)?.lastReadAt);
  const upTo = held?.upTo ?? ms(messages.find((message) => counts(message, myId))?.created_at);
  const counted = messages.filter((message) => counts(message, myId) && ms(message.created_at) <= upTo);
  const count = unread ?? counted.filter(({ created_at }) => ms(created_at) > readUpTo).length;
  const isWhole = counted.length >= count || !room.hasMore;
  const waiting = counted.slice(0, count);
  const mention = waiting.find(({ mentions }) => mentions?.includes(myId))?.id ?? null;
  // More may wait than a page holds: a line above that page would let the user pass over the rest.
  const first = (isWhole && waiting.at(-1)?.id) || null;
  found.current = { anchors: { count, first, mention }, isWhole, upTo, among: messages };
  return found.current.anchors;
}
