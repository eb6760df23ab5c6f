/** What the poster of a status allows others to do with it. */
import type { StatusItem } from './types';

type Ruled = Pick<StatusItem, 'content' | 'user_id'>;

export function mayReply({ content, user_id }: Ruled, myId: string): boolean {
  if (!content || user_id === myId) return true;
  const { rp = 'e', ro } = content;
  return rp === 'e' || (rp === 's' && !!ro?.includes(myId));
}

export const mayRepost = ({ content }: Ruled): boolean => !content?.ns && !content?.xr;
export const mayFriends = ({ content }: Ruled): boolean => !content?.ns && !content?.xf;
export const mayOutside = ({ content }: Ruled): boolean => !content?.ns && !content?.xo;
export const mayShare = (item: Ruled): boolean => mayRepost(item) || mayFriends(item) || mayOutside(item);

/** Backends encode "forever" in several ways, all of them far in the future. */
export const isForever = (pinnedUntil: string | null | undefined): boolean =>
  !!pinnedUntil && (pinnedUntil === 'infinity' || pinnedUntil.startsWith('294') || pinnedUntil > '9000');
