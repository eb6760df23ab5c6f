import { useEffect } from 'react';
import { serverNow } from '@/foundation/backend/backend';
import { useOwnChange } from '@/messaging/live/useOwnChange';
import { ms } from '@/messaging/mergeMessages';
import type { OpenChat } from '../state/chatState';
import { LONGEST_WAIT_MS } from '../state/useLater';

/** The server sends due messages once a minute. */
const SENT_AFTER_MS = 75_000;

/** Keeps the list of scheduled messages up to date. */
export function useScheduled({ conv, room: { mayRequest }, messages, state, reloadScheduled }: OpenChat): void {
  const rows = state.use(({ scheduledRows }) => scheduledRows);
  const times = rows.flatMap(({ refused, send_at }) => (refused ? [] : ms(send_at)));
  const earliest = times.length ? Math.min(...times) : null;
  const count = messages?.length;

  useEffect(() => {
    if (mayRequest) reloadScheduled();
  }, [mayRequest, reloadScheduled]);

  // A new message may be one of them.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another number of messages matters
  useEffect(() => {
    if (state.get().scheduledRows.length) reloadScheduled();
  }, [count]);

  useOwnChange('planned', reloadScheduled, conv);

  useEffect(() => {
    if (earliest === null) return;
    const wait = Math.max(0, earliest - serverNow()) + SENT_AFTER_MS;
    const timer = setTimeout(reloadScheduled, Math.min(wait, LONGEST_WAIT_MS));
    return () => clearTimeout(timer);
  }, [earliest, reloadScheduled]);
}
