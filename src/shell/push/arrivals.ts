/** For a device that nobody notifies from outside: finds in the list of chats what has just come. */
import { ms } from '@/messaging/mergeMessages';
import type { ChatListRow, Message } from '@/messaging/types';

/**
 * The chats that got a message from somebody else between two states of the list. Messages older than `since` were there
 * before the app opened and don't count.
 */
export function arrivals(
  before: readonly ChatListRow[] | null,
  now: readonly ChatListRow[] | null,
  myId: string,
  since: number,
): ChatListRow[] {
  const known = new Map(before?.map((row) => [row.conversation_id, row]));
  return (now ?? []).filter((row) => {
    const old = known.get(row.conversation_id);
    return (
      row !== old &&
      row.last_id !== old?.last_id &&
      // More is unread than before though the last word is the user's own: their shop has answered by itself.
      (row.last_sender !== myId || !!before) &&
      row.unread > (old?.unread ?? 0) &&
      ms(row.last_at) > since
    );
  });
}

/** An urgent message rings in a muted chat too, except in groups, where anybody could send one. */
export const mayRing = (row: ChatListRow, isMuted: boolean, meta: Message['meta']): boolean =>
  !isMuted || (meta?.urgent === true && (row.kind === 'direct' || row.kind === 'business'));
