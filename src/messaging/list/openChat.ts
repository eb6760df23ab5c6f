import { type Href, router } from 'expo-router';
import { createStore } from '@/foundation/stores/store';

/** Such as the message to show: `jump` is its id, `jat` its time. */
type ChatParams = Readonly<Record<string, string>>;
type Opener = (conv: string, params?: ChatParams) => void;

let opener: Opener | undefined;

/** The chat that stands beside the list, on a wide window. */
export const besideList = createStore<(ChatParams & { id: string }) | null>(null);

export const closeBeside = (conv: string): void => besideList.set((open) => (open?.id === conv ? null : open));

/** Where the chats stand beside the open one, that place takes them. */
export function setChatOpener(next?: Opener): void {
  opener = next;
}

/** For the pages on the way to a new chat: going back from it leads to the chats, not to them. */
export function openFoundChat(conv: string): void {
  if (router.canDismiss()) {
    router.dismissAll();
    openChat(conv);
  } else router.replace(`/chat/${conv}` as Href);
}

export function openChat(conv: string, params?: ChatParams): void {
  if (opener) opener(conv, params);
  else if (params) router.push({ pathname: '/chat/[id]', params: { ...params, id: conv } } as unknown as Href);
  else router.push(`/chat/${conv}` as Href);
}
