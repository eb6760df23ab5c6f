/** What people do with a message that is there. */
import { callProcedure } from '@/foundation/backend/procedure';

export const deleteForEveryone = (mid: string) => callProcedure('delete_for_everyone', { mid });
/** Takes them away for the user alone. */
export const hideMessages = (ids: string[]) => callProcedure('hide_messages', { ids });
/** The empty text takes the user's reaction back. */
export const react = (mid: string, emoji: string) => callProcedure('react', { mid, emoji });
/** The whole new choice. */
export const votePoll = (mid: string, opts: number[]) => callProcedure('vote_poll', { mid, opts });
export const markPaid = (mid: string, ref: string) => callProcedure('mark_paid', { mid, ref });
export const pinMessage = (mid: string, secs: number) => callProcedure('pin_message', { mid, secs });
export const unpinMessage = (mid: string) => callProcedure('unpin_message', { mid });
/** Keeps a disappearing message in the chat, or lets it go again. */
export const keepMessage = (mid: string, on: boolean) => callProcedure('keep_message', { mid, on_off: on });
/** Whether the user may look now: true the first time only. */
export const openViewOnce = (mid: string) => callProcedure<boolean>('open_view_once', { mid });
export const liveStart = (mid: string, tokenHash: string, secs: number) =>
  callProcedure('live_start', { mid, token_hash: tokenHash, secs });
/** With the token of the share also after its sender has signed out. */
export const liveStop = (mid: string, token: string | null = null) => callProcedure('live_stop', { mid, token });
