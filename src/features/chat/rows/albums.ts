/** Photos and videos that were sent together and are shown as one row. */
import type { Message } from '@/messaging/types';

/** Oldest first. */
export type Album = readonly Message[];

const FEWEST = 4;

/** View-once media must never become a tile, whatever its meta says. Neither do exposed ones, which need a note. */
const albumOf = ({ kind, view_once, exposed, meta }: Message) =>
  (kind === 'image' || kind === 'video') && !view_once && !exposed && !meta?.round ? meta?.album : undefined;

interface Rows {
  /**
   * Newest first. The oldest message of an album represents it, so that the row stays the same while the others arrive.
   */
  rows: readonly Message[];
  /** Albums by the id of that message. */
  albums: Map<string, Album>;
}

/** `messages` are newest first. Every row must render something, because the lists count rows to fill the screen. */
export function rowsOf(messages: readonly Message[]): Rows {
  const rows: Message[] = [];
  const albums = new Map<string, Album>();
  for (let from = 0, end = 1; from < messages.length; from = end++) {
    const newest = messages[from]!;
    const album = albumOf(newest);
    const belongs = (other?: Message) => other?.sender_id === newest.sender_id && albumOf(other) === album;
    if (album) while (belongs(messages[end])) end++;
    if (end - from < FEWEST) {
      for (let index = from; index < end; index++) rows.push(messages[index]!);
      continue;
    }
    const items = messages.slice(from, end).reverse();
    rows.push(items[0]!);
    albums.set(items[0]!.id, items);
  }
  return { rows, albums };
}

/** Index of the row that shows a message, or -1. */
export function rowIndexOf(messages: readonly Message[], id: string): number {
  const { rows, albums } = rowsOf(messages);
  return rows.findIndex((row) => row.id === id || albums.get(row.id)?.some((item) => item.id === id));
}
