import { useRef, useState } from 'react';
import { dropClick } from './dropClick';
import type { BubbleProps } from './kinds';

export type BubbleActions = ReturnType<typeof actionsOf>;

/** The same functions for as long as the bubble lives, so that the pieces inside need no new drawing for them. */
export function useActions(props: BubbleProps): BubbleActions {
  const now = useRef(props);
  now.current = props;
  return useState(() => actionsOf(() => now.current))[0];
}

const actionsOf = (now: () => BubbleProps) => ({
  openMenu: () => now().onLongPress(now().message),
  hold: () => {
    dropClick();
    now().onLongPress(now().message);
  },
  select: () => now().onPress?.(now().message),
  reply: () => now().onSwipeReply?.(now().message),
  showReactions: () => now().onReactionsPress?.(now().message),
  showQuoted: () => now().onQuotePress?.(now().message.reply_to!),
  press: () => {
    const { message, onRetry, onResume } = now();
    if (message.failed) onRetry?.(message);
    else if (message.paused) onResume?.(message);
  },
});
