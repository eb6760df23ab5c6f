/** Keeps the signed-in user's chats current for the whole app. Mounted once, around all screens. */
import { type ReactNode, useLayoutEffect } from 'react';
import { useSession } from '@/session/SessionProvider';
import { type ChatsContext, chatList, startChatList } from './chatList';

export function ChatsProvider({ children }: { children: ReactNode }) {
  const uid = useSession().user?.id;
  // A layout effect runs before the first paint, so that the previous account's chats never show.
  useLayoutEffect(() => (uid ? startChatList(uid) : undefined), [uid]);
  return children;
}

export const useChats = (): ChatsContext => chatList.use();
