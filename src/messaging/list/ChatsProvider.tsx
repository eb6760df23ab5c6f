/** Keeps the signed-in user's chats current for the whole app. Mounted once, around all screens. */
import { type ReactNode, useLayoutEffect } from 'react';
import { useSession } from '@/session/SessionProvider';
import { type ChatsContext, chatList, startChatList } from './chatList';

export function ChatsProvider({ children }: { children: ReactNode }) {
  const uid = useSession().user?.id;
  // Before anything is painted: nobody sees the chats of the account that used the app before.
  useLayoutEffect(() => (uid ? startChatList(uid) : undefined), [uid]);
  return children;
}

export const useChats = (): ChatsContext => chatList.use();
