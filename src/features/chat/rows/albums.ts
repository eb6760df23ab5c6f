/** Photos and videos that were sent together and are shown as one. */
import type { Message } from '@/messaging/types';

export interface Album {
  /** Only the newest message draws the album; the others draw nothing. */
  head: boolean;
  /** Oldest first. */
  items: readonly Message[];
}

const FEWEST = 4;

/** By message. `messages` stand newest first. */
export function albumsOf(messages: readonly Message[]): Map<string, Album> {
  const albums = new Map<string, Album>();
  for (let from = 0; from < messages.length; from++) {
    const first = messages[from]!;
    const album = first.meta?.album;
    if (!album) continue;
    let end = from + 1;
    while (messages[end]?.meta?.album === album && messages[end]!.sender_id === first.sender_id) end++;
    if (end - from >= FEWEST) {
      const items = messages.slice(from, end).reverse();
      for (const message of items) albums.set(message.id, { head: message === first, items });
    }
    from = end - 1;
  }
  return albums;
}

export const isSameAlbum = (a: Album, b: Album): boolean =>
  a.head === b.head && a.items.length === b.items.length && a.items.every((item, i) => item === b.items[i]);
