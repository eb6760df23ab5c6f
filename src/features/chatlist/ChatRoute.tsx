import { router, useIsFocused, useLocalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { ChatScreen, moveChat } from '@/features/chat';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { besideList } from '@/messaging/list/openChat';
import { useSession } from '@/session/SessionProvider';

type Params = { id: string; pq?: string; jump?: string; jat?: string };

/** A chat that was opened by its address: beside the list where there is room for both. */
export function ChatRoute() {
  const { id, pq, jump, jat } = useLocalSearchParams<Params>();
  const { user } = useSession();
  // What lies above, such as a call, stays when the window grows.
  const isFocused = useIsFocused();
  const goesBeside = useDesktop() && isFocused && !!user && !!id;
  useEffect(() => {
    if (!goesBeside) return;
    moveChat(id);
    besideList.set({ id, ...(pq && { pq }), ...(jump && { jump }), ...(jat && { jat }) });
    router.dismissTo('/chats');
  }, [goesBeside, id, pq, jump, jat]);
  return goesBeside ? null : <ChatScreen id={id} pq={pq} jump={jump} jat={jat} />;
}
