/** For devices without a push service: finds new messages by comparing two states of the chat list. */
import { ms } from '@/messaging/mergeMessages';
import type { ChatListRow, Message } from '@/messaging/types';

/**
 * The chats that got a message from another person between two states of the list. Ignores messages older than
 * `since`, which were there before the app opened.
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
      // If the last message is the user's own but more is unread, the user's shop has replied automatically.
      (row.last_sender !== myId || !!before) &&
      row.unread > (old?.unread ?? 0) &&
      ms(row.last_at) > since
    );
  });
}

/** An urgent message rings in a muted chat too, except in groups, where any member could send one. */
export const mayRing = (row: ChatListRow, isMuted: boolean, meta: Message['meta']): boolean =>
  !isMuted || (meta?.urgent === true && (row.kind === 'direct' || row.kind === 'business'));
