import { createRef, useRef, useState } from 'react';
import type { GestureResponderEvent, View } from 'react-native';
import { dropClick } from '@/foundation/ui/dropClick';
import { rememberBubble } from './heldBubble';
import type { BubbleProps } from './slots';

export type BubbleActions = ReturnType<typeof actionsOf>;

/** These callbacks keep their identity for the life of the bubble, so that its children don't rerender. */
export function useBubbleActions(props: BubbleProps): BubbleActions {
  const now = useRef(props);
  now.current = props;
  return useState(() => actionsOf(() => now.current))[0];
}

function actionsOf(now: () => BubbleProps) {
  const row = createRef<View>();
  const openMenu = () => {
    rememberBubble(now(), row.current);
    now().onLongPress(now().message);
  };
  return {
    row,
    openMenu,
    hold: () => {
      dropClick();
      openMenu();
    },
    select: () => now().onPress?.(now().message),
    reply: () => now().onSwipeReply?.(now().message),
    showReactions: () => now().onReactionsPress?.(now().message),
    showQuoted: () => now().onQuotePress?.(now().message.reply_to!),
    press: ({ nativeEvent }: GestureResponderEvent) => {
      const { message, onRetry, onResume } = now();
      if (message.failed) onRetry?.(message);
      else if (message.paused) onResume?.(message);
      // A keyboard has no long press.
      else if ('key' in nativeEvent) openMenu();
    },
  };
}
