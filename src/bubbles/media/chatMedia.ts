/** What the chat screen provides to the photos and videos in its messages. */
import { createContext, useContext } from 'react';
import type { Message } from '@/messaging/types';

/** Returns the messages that the chat currently shows, oldest first. */
export const ChatMediaContext = createContext<(() => readonly Message[]) | null>(null);
export const useChatMedia = () => useContext(ChatMediaContext);

/** True in a chat that doesn't allow its media to be saved or shared. */
export const ChatPrivacyContext = createContext(false);

/** Whether the media viewer can show the message. */
const isViewable = ({ kind, view_once, deleted_at, e2e, meta, media_path, localUri }: Message): boolean =>
  (kind === 'image' || kind === 'video') &&
  !view_once &&
  !deleted_at &&
  e2e !== 'fail' &&
  !meta?.sticker &&
  !!(media_path || localUri);

export interface Viewing {
  items: readonly Message[];
  start: number;
}

/** All photos and videos of the chat, starting at this message; only this message if the chat doesn't list it. */
export function viewingOf(message: Message, chat: readonly Message[] = []): Viewing {
  const items = chat.filter(isViewable);
  const start = items.findIndex(({ id }) => id === message.id);
  return start < 0 ? { items: [message], start: 0 } : { items, start };
}
