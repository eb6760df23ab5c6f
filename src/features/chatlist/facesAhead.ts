import { freshAvatarUrl } from '@/features/people';
import type { ChatListRow } from '@/messaging/types';

/** Rows whose links are asked for together. */
const STRETCH = 50;

/**
 * Returns a function to call with the rows of a list and the first visible chat. It requests the photo links of the rows
 * further down: otherwise each row that scrolls in makes its own request and shows a letter until the answer.
 */
export function facesAhead(): (rows: readonly ChatListRow[], first: string | undefined) => void {
  let asked = -1;
  return (rows, first) => {
    const stretch = Math.floor(rows.findIndex((row) => row.conversation_id === first) / STRETCH);
    if (stretch < 0 || stretch === asked) return;
    asked = stretch;
    for (const { photo_path } of rows.slice(stretch * STRETCH, (stretch + 2) * STRETCH)) {
      // The row asks again by itself.
      if (photo_path) freshAvatarUrl(photo_path).catch(() => {});
    }
  };
}
