/** What the team tells each person; for everybody who is signed in. */
import { callProcedure } from '@/foundation/backend/procedure';

export interface NoticeReply {
  /** Those not yet closed, the oldest first. */
  warnings: { id: string; message: string }[];
  announcement: { id: string; title: string; body: string } | null;
}
export const myNotices = () => callProcedure<NoticeReply>('my_notices');
export const noticeSeen = (wid: string) => callProcedure('notice_seen', { wid });
/** Null, or a null reason: not suspended. An empty reason is one. */
export const myBanStatus = () => callProcedure<{ reason: string | null } | null>('my_ban_status');
