/** Other areas sign up here to hear of their own rows in an open chat, such as its payments, on the chat's one channel. */
import type { RowFeed } from '../live/liveChannel';

export interface RoomFeed {
  /** What to listen to while this chat is open. A table that is not there would silence the whole channel. */
  rows(conv: string, uid: string): RowFeed[];
  /** A chat was opened; returns what to do when it closes. */
  opened?(conv: string): () => void;
  /** From now on no change is missed; since the chat was opened there may have been some. */
  onRowsFlow?(conv: string): void;
}

const feeds = new Set<RoomFeed>();

export const addRoomFeed = (feed: RoomFeed): void => void feeds.add(feed);
export const roomFeeds = (): RoomFeed[] => [...feeds];
