/** What the screen of a chat tells the media in its messages. */
import { createContext, useContext } from 'react';
import type { Message } from '@/messaging/types';

/** Gives the messages that the screen shows at the moment, the oldest first. */
export const ChatMediaContext = createContext<(() => readonly Message[]) | null>(null);
export const useChatMedia = () => useContext(ChatMediaContext);

/** True in a chat whose media may not leave it. */
export const ChatPrivacyContext = createContext(false);

/** Whether a message can be a page of the viewer. */
export const isViewable = ({ kind, view_once, deleted_at, e2e, meta, media_path, localUri }: Message): boolean =>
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

/** The media of a chat from this message on; the message alone when the chat does not list it. */
export function viewingOf(message: Message, chat: readonly Message[] = []): Viewing {
  const items = chat.filter(isViewable);
  const start = items.findIndex(({ id }) => id === message.id);
  return start < 0 ? { items: [message], start: 0 } : { items, start };
}
