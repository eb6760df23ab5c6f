/** Keeps the signed-in user's chats current for the whole app. Mounted once, around all screens. */
import { type ReactNode, useLayoutEffect, useMemo } from 'react';
import { lockedChatOpened, useLockedChats } from '@/keys/lockedChats';
import { useSession } from '@/session/SessionProvider';
import type { ChatListRow } from '../types';
import { type ChatsContext, chatList, startChatList } from './chatList';

export function ChatsProvider({ children }: { children: ReactNode }) {
  const uid = useSession().user?.id;
  // A layout effect runs before the first paint, so that the previous account's chats never show.
  useLayoutEffect(() => (uid ? startChatList(uid) : undefined), [uid]);
  return children;
}

export const useChats = (): ChatsContext => chatList.use();

/** The chats whose people may be named: those of locked chats stay hidden until the phone's owner has opened these chats. */
export function useNamedChats(): ChatListRow[] | null {
  const { chats } = useChats();
  const locked = useLockedChats();
  return useMemo(
    () => chats?.filter(({ conversation_id: id }) => !locked.includes(id) || lockedChatOpened(id)) ?? null,
    [chats, locked],
  );
}
