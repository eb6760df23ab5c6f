/** Lets other features receive their own rows for an open chat, such as its payments, on the chat's channel. */
import type { RowFeed } from '../live/liveChannel';

export interface RoomFeed {
  /** The rows to receive while this chat is open. A table that doesn't exist would silence the whole channel. */
  rows(conv: string, uid: string): RowFeed[];
  /** Called when a chat opens. Returns a function that is called when it closes. */
  opened?(conv: string): () => void;
  /** All changes are delivered from now on. Those since the chat was opened may have been missed. */
  onRowsFlow?(conv: string): void;
}

const feeds = new Set<RoomFeed>();

export const addRoomFeed = (feed: RoomFeed): void => void feeds.add(feed);
export const roomFeeds = (): RoomFeed[] => [...feeds];
