/** Which messages are on the screen, as the list of the open chat last told: moving pictures run only there. */
import { createStore } from '@/foundation/stores/store';

interface Seen {
  chat: string | null;
  ids: ReadonlySet<string>;
}

const seen = createStore<Seen>({ chat: null, ids: new Set() });

/** For the list, together with `onChatViewable`: a fifth of a row, for a moment. */
export const GIF_VIEWABILITY = { itemVisiblePercentThreshold: 20, minimumViewTime: 120 };

interface Row {
  id?: string;
  conversation_id?: string;
}

export function onChatViewable({ viewableItems }: { viewableItems: readonly { item: Row; key: string }[] }): void {
  const chat = viewableItems.find(({ item }) => item.conversation_id)?.item.conversation_id;
  const ids = new Set(viewableItems.map(({ item, key }) => item.id ?? String(key)));
  seen.set((old) => ({ chat: chat ?? old.chat, ids }));
}

const fullScreens = createStore(0);

/** For as long as a medium fills the screen; returns the way to say that it no longer does. */
export function noteFullScreen(): () => void {
  fullScreens.set((count) => count + 1);
  return () => fullScreens.set((count) => count - 1);
}

export const useIsFullScreen = (): boolean => fullScreens.use((count) => count > 0);

/** Messages outside the list that reported last count as on the screen. */
export const useOnScreen = (messageId: string, chatId: string): boolean =>
  seen.use(({ chat, ids }) => chat !== chatId || ids.has(messageId));
