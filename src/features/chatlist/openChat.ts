import { type Href, router } from 'expo-router';

/** Such as the message to show: `jump` is its id, `jat` its time. */
export type ChatParams = Readonly<Record<string, string>>;
type Opener = (conv: string, params?: ChatParams) => void;

let opener: Opener | undefined;

/** Where the chats stand beside the open one, that place takes them. */
export function setChatOpener(next?: Opener): void {
  opener = next;
}

export function openChat(conv: string, params?: ChatParams): void {
  if (opener) opener(conv, params);
  else if (params) router.push({ pathname: '/chat/[id]', params: { ...params, id: conv } } as unknown as Href);
  else router.push(`/chat/${conv}` as Href);
}
