import { freshAvatarUrl } from '@/features/people';
import type { ChatListRow } from '@/messaging/types';

/** Number of rows whose photo URLs are requested together. */
const STRETCH = 50;

/**
 * Returns a function to call with the rows of a list and the id of the first visible chat. It prefetches the photo URLs
 * of the rows further down. Otherwise each row that scrolls in would make its own request and show an initial until
 * then.
 */
export function prefetchAvatars(): (rows: readonly ChatListRow[], first: string | undefined) => void {
  let asked = -1;
  return (rows, first) => {
    const stretch = Math.floor(rows.findIndex((row) => row.conversation_id === first) / STRETCH);
    if (stretch < 0 || stretch === asked) return;
    asked = stretch;
    for (const { photo_path } of rows.slice(stretch * STRETCH, (stretch + 2) * STRETCH)) {
      // The row retries by itself.
      if (photo_path) freshAvatarUrl(photo_path).catch(() => {});
    }
  };
}
