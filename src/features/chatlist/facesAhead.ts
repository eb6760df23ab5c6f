import { freshAvatarUrl } from '@/features/people';
import type { ChatListRow } from '@/messaging/types';

/** Rows whose links are asked for together. */
const STRETCH = 50;

/**
 * Gives what is told the rows of a list and the first chat in sight. It asks for the links to the photos further down: else
 * each row that scrolls in makes a call of its own, and shows a letter until the answer.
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
