import type { Dictionary } from '@/i18n/en';
import { isStrangerLimit, isUnknownBlocked, startChat } from '@/messaging/chatService';
import { chatList } from '@/messaging/list/chatList';
import type { ChatListRow } from '@/messaging/types';

/** The direct chat with this person. A chat with the person's shop doesn't count. */
export const directChat = (chats: readonly ChatListRow[] | null, id: string): string | undefined =>
  chats?.find((chat) => !chat.is_group && chat.kind !== 'business' && chat.other_id === id)?.conversation_id;

/**
 * Gives the id of the chat with a person and creates the chat if needed. One in the list opens at once, even offline.
 */
export const chatWith = async (id: string): Promise<string> => directChat(chatList.get().chats, id) ?? startChat(id);

export function whyNoChat(error: unknown, t: Dictionary): string {
  if (isStrangerLimit(error)) return t.strangerLimit;
  return isUnknownBlocked(error) ? t.unknownBlockedYou : t.startChatError;
}
