import { router } from 'expo-router';
import { createStore } from '@/foundation/stores/store';

/** Route parameters, such as the message to show: `jump` is its id, `jat` its time. */
type ChatParams = Readonly<Record<string, string>>;
type Opener = (conv: string, params?: ChatParams) => void;

let opener: Opener | undefined;

/** The chat shown beside the list in a wide window. */
export const besideList = createStore<(ChatParams & { id: string }) | null>(null);

export const closeBeside = (conv: string): void => besideList.set((open) => (open?.id === conv ? null : open));

/** In a wide window, this replaces navigation: the opener shows the chat beside the list. */
export function setChatOpener(next?: Opener): void {
  opener = next;
}

/** Opens a chat from a page on which the user picked its members. With `push`, going back leads to that page again. */
export function openFoundChat(conv: string, navigate: 'push' | 'replace' = 'replace'): void {
  if (opener && router.canDismiss()) {
    // The page covers the list of chats, beside which the chat opens.
    router.dismissAll();
    opener(conv);
  } else router[navigate](`/chat/${conv}`);
}

export function openChat(conv: string, params?: ChatParams): void {
  if (opener) opener(conv, params);
  else if (params) router.push({ pathname: '/chat/[id]', params: { ...params, id: conv } });
  else router.push(`/chat/${conv}`);
}
