/** Loses nothing of an open chat when a new window width moves it beside the list, or back. */
import { useLayoutEffect, useRef } from 'react';
import { createStore } from '@/foundation/stores/store';
import { useDesktop } from '@/foundation/ui/wideLayout';
import type { ChatState } from './chatState';

type Held = Pick<ChatState, 'replyTarget' | 'privateQuote' | 'editingMessage'>;

let left: { conv: string; held: Held } | undefined;
let moving = '';

/** Call this when the screen of a chat closes. */
export function rememberState(conv: string, { replyTarget, privateQuote, editingMessage }: ChatState): void {
  left = { conv, held: { replyTarget, privateQuote, editingMessage } };
}

/** Call this for a chat that closes and at once opens again, beside the list or on its own screen. */
export function moveChat(conv: string): void {
  moving = conv;
}

/** Number of open chats that must not move now. */
const fixed = createStore(0);

/** Moving a chat unmounts it. While `isFixed`, it stays where it is, because it has something that can't move along. */
export function useFixedChat(isFixed: boolean): void {
  useLayoutEffect(() => {
    if (!isFixed) return;
    fixed.set((count) => count + 1);
    return () => fixed.set((count) => count - 1);
  }, [isFixed]);
}

/** Whether the open chat belongs beside the list. A new window width changes this once the chat can move. */
export function useChatPane(): boolean {
  const isWide = useDesktop();
  const last = useRef(isWide);
  const hasPane = fixed.use((count) => (count ? last.current : isWide));
  last.current = hasPane;
  return hasPane;
}

/** Called during render, and again if React restarts that render, so it must not change anything. */
export const stateToRestore = (conv: string): Held | undefined =>
  moving === conv && left?.conv === conv ? left.held : undefined;

/** Call this when a chat is on the screen. The next one that opens was not moved. */
export function endMove(): void {
  moving = '';
}
