import { router, useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { ChatScreen, moveChat, useChatPane } from '@/features/chat';
import { besideList } from '@/messaging/list/openChat';
import { useSession } from '@/session/SessionProvider';

type Params = { id: string; pq?: string; jump?: string; jat?: string };

/** A chat that was opened by its URL. In a wide window it opens beside the chat list. */
export function ChatRoute() {
  const { id, pq, jump, jat } = useLocalSearchParams<Params>();
  const { user } = useSession();
  // Whatever is open above the chat, such as a call, must stay open when the window grows.
  const isFocused = useIsFocused();
  const goesBeside = useChatPane() && isFocused && !!user && !!id;
  useEffect(() => {
    if (!goesBeside) return;
    moveChat(id);
    besideList.set({ id, ...(pq && { pq }), ...(jump && { jump }), ...(jat && { jat }) });
    router.dismissTo('/chats');
  }, [goesBeside, id, pq, jump, jat]);
  return goesBeside ? null : <ChatScreen id={id} pq={pq} jump={jump} jat={jat} />;
}
