/** A message may go while it is being answered, edited or selected: the screen lets go of it then. */
import { useEffect } from 'react';
import { serverNow } from '@/foundation/backend/backend';
import { isExpired } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';
import type { ChatState, OpenChat } from '../state/chatState';

/** The held messages that nothing can be done with once they are gone. */
const HELD = [
  'replyTarget',
  'editingMessage',
  'reactionPickerMessage',
  'reactionsSheetMessage',
  'selectTextMessage',
  'remindSheetMessage',
  'pinSheetMessage',
] as const;

/** The very same state when it holds none of them. */
export function letGo(state: ChatState, isGone: (held: Message) => boolean): ChatState {
  const gone = HELD.filter((name) => state[name] && isGone(state[name]));
  return gone.length ? { ...state, ...Object.fromEntries(gone.map((name) => [name, null])) } : state;
}

/** The very same state when all that it holds is still there. */
export function withoutGone(state: ChatState, messagesById: OpenChat['messagesById'], now: number): ChatState {
  const left = letGo(state, (held) => {
    const message = messagesById.get(held.id);
    // Missing says nothing by itself: the list may show another part of the chat.
    return message ? message.kind === 'deleted' : isExpired(held, now);
  });
  const selectedIds = left.selectedIds.filter((id) => messagesById.has(id));
  return selectedIds.length < left.selectedIds.length ? { ...left, selectedIds } : left;
}

export function useGoneMessages({ state, messagesById }: OpenChat): void {
  useEffect(() => state.set((held) => withoutGone(held, messagesById, serverNow())), [state, messagesById]);
}
