import { useEffect, useReducer, useRef } from 'react';
import type { Message } from '@/messaging/types';

/** No more rows than the list renders beyond the screen, and the time it needs to catch up. */
const STEP = 10;
const STEP_MS = 150;

/**
 * While the user reads older messages, new ones join the lower end a few at a time: the list can only keep its place
 * while the visible rows stay among the rendered ones. `list` identifies the list that is read this way; null if none
 * is.
 */
export function useGradualMessages(
  messages: readonly Message[] | null,
  list: number | null,
): readonly Message[] | null {
  const last = useRef({ messages, list, hidden: 0, source: messages, at: 0 });
  const [, goOn] = useReducer((steps: number) => steps + 1, 0);
  const { current: before } = last;
  const now = Date.now();

  let hidden = 0;
  const first = before.messages?.[0];
  if (messages && first && list !== null && list === before.list) {
    hidden = Math.max(0, messages === before.source ? before.hidden : messages.findIndex(({ id }) => id === first.id));
    if (hidden && now - before.at >= STEP_MS) {
      hidden = Math.max(0, hidden - STEP);
      before.at = now;
    }
  }
  const isSame = messages === before.source && hidden === before.hidden;
  const shown = isSame ? before.messages : hidden ? messages!.slice(hidden) : messages;
  last.current = { messages: shown, list, hidden, source: messages, at: before.at };

  useEffect(() => {
    if (!hidden) return;
    const timer = setTimeout(goOn, STEP_MS);
    return () => clearTimeout(timer);
  });
  return shown;
}
