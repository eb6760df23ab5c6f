/** Where a chat was left: worked out once, when the messages that came meanwhile are there. */
import { useRef } from 'react';
import type { Message } from '@/messaging/types';

export interface Anchors {
  /** The oldest unread message, above which the line stands. */
  first: string | null;
  /** The newest unread message that mentions the user. */
  mention: string | null;
}

const NONE: Anchors = { first: null, mention: null };
const UNCOUNTED: ReadonlySet<string> = new Set(['system', 'call', 'deleted']);

/** `messages` stand newest first; `unread` is how many the list of chats counted. */
export function anchorsOf(messages: readonly Message[], myId: string, unread: number): Anchors {
  const anchors = { ...NONE };
  let left = unread;
  for (const { id, sender_id, kind, deleted_at, mentions } of messages) {
    if (left <= 0) break;
    if (sender_id === myId || deleted_at || UNCOUNTED.has(kind)) continue;
    left -= 1;
    anchors.first = id;
    if (mentions?.includes(myId)) anchors.mention ??= id;
  }
  return anchors;
}

/** `messages` is null as long as the backend has not answered. */
export function useAnchors(messages: readonly Message[] | null, myId: string, unread: number): Anchors {
  const found = useRef<Anchors>(null);
  if (messages) found.current ??= anchorsOf(messages, myId, unread);
  return found.current ?? NONE;
}
