/** Backend requests for actions on existing messages. */
import { callProcedure } from '@/foundation/backend/procedure';

export const deleteForEveryone = (mid: string) => callProcedure('delete_for_everyone', { mid });
/** Deletes messages for this user only. */
export const hideMessages = (ids: string[]) => callProcedure('hide_messages', { ids });
/** An empty `emoji` removes the user's reaction. */
export const react = (mid: string, emoji: string) => callProcedure('react', { mid, emoji });
/** `opts` replaces the user's previous vote. */
export const votePoll = (mid: string, opts: number[]) => callProcedure('vote_poll', { mid, opts });
export const markPaid = (mid: string) => callProcedure('mark_paid', { mid });
export const pinMessage = (mid: string, secs: number) => callProcedure('pin_message', { mid, secs });
export const unpinMessage = (mid: string) => callProcedure('unpin_message', { mid });
/** Keeps a disappearing message in the chat, or lets it expire again. */
export const keepMessage = (mid: string, on: boolean) => callProcedure('keep_message', { mid, on_off: on });
/** Shows the message as opened to its sender. The backend doesn't hand out the file before. */
export const fetchViewOnce = (mid: string) => callProcedure('fetch_view_once', { mid });
/** Whether the user may view the message now: true the first time, and for a retry within a minute. */
export const openViewOnce = (mid: string) => callProcedure('open_view_once', { mid });
export const liveStart = (mid: string, tokenHash: string, secs: number) =>
  callProcedure('live_start', { mid, token_hash: tokenHash, secs });
/** With the token of the share, this works even after its sender has signed out. */
export const liveStop = (mid: string, token: string | null = null) => callProcedure('live_stop', { mid, token });
