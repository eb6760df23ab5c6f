/** Finds the unread messages of a chat that was just opened. The result is fixed once all of them are loaded. */
import { useRef } from 'react';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { OpenChat } from './chatState';

export interface Anchors {
  /** Number of unread messages. */
  count: number;
  /** The oldest unread message. The "unread" line is drawn above it. */
  first: string | null;
  /** The newest unread message that mentions the user. */
  mention: string | null;
}

const NONE: Anchors = { count: 0, first: null, mention: null };
const UNCOUNTED: ReadonlySet<string> = new Set(['system', 'call', 'deleted']);

const counts = ({ sender_id, kind, deleted_at }: Message, myId: string) =>
  sender_id !== myId && !deleted_at && !UNCOUNTED.has(kind);

interface Found {
  anchors: Anchors;
  /** Whether the oldest unread message is loaded, so that the anchors no longer change. */
  isWhole: boolean;
  /** Time of the newest unread message, in ms. */
  upTo: number;
  among: readonly Message[];
}

/**
 * `unread` is the count from the chat list. It is null if a notification opened the chat before the list was loaded:
 * then the time up to which the user has read decides. On a slow network the list may lag behind: `listedUpTo` is the
 * time in ms of the newest message that it knew. Later messages don't change the result.
 */
export function useAnchors(
  { room, messages, members, myId }: OpenChat,
  unread: number | null,
  listedUpTo = Number.POSITIVE_INFINITY,
): Anchors {
  const found = useRef<Found>(null);
  const held = found.current;
  if (!messages || held?.isWhole || held?.among === messages) return held?.anchors ?? NONE;
  if (!room.serverLoaded || (unread === null && !room.details) || (held && room.isPast)) return held?.anchors ?? NONE;

  const readUpTo = ms(members.find(({ id }) => id === myId)?.lastReadAt);
  const upTo = held?.upTo ?? ms(messages.find((message) => counts(message, myId))?.created_at);
  const counted = messages.filter((message) => counts(message, myId) && ms(message.created_at) <= upTo);
  const countedAfter = (time: number) => counted.filter(({ created_at }) => ms(created_at) > time).length;
  const count = unread ? unread + countedAfter(listedUpTo) : (unread ?? countedAfter(readUpTo));
  const isWhole = counted.length >= count || !room.hasMore;
  const waiting = counted.slice(0, count);
  const mention = waiting.find(({ mentions }) => mentions?.includes(myId))?.id ?? null;
  // More messages may be unread than fit on a page. A line above that page would make the user skip the others.
  const first = (isWhole && waiting.at(-1)?.id) || null;
  found.current = { anchors: { count, first, mention }, isWhole, upTo, among: messages };
  return found.current.anchors;
}
