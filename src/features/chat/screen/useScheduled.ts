import { useEffect } from 'react';
import { ms } from '@/messaging/mergeMessages';
import type { OpenChat } from '../state/chatState';
import { LONGEST_WAIT_MS } from '../state/useLater';

/** The backend sends what is due once a minute. */
const SENT_AFTER_MS = 75_000;

/** Keeps the texts that wait for their time current. */
export function useScheduled({ room: { mayAsk }, messages, state, reloadScheduled }: OpenChat): void {
  const rows = state.use(({ scheduledRows }) => scheduledRows);
  const times = rows.flatMap(({ refused, send_at }) => (refused ? [] : ms(send_at)));
  const earliest = times.length ? Math.min(...times) : null;
  const count = messages?.length;

  useEffect(() => {
    if (mayAsk) reloadScheduled();
  }, [mayAsk, reloadScheduled]);

  // One of them may be what has just come.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another number of messages matters
  useEffect(() => {
    if (state.get().scheduledRows.length) reloadScheduled();
  }, [count]);

  useEffect(() => {
    if (earliest === null) return;
    const wait = Math.max(0, earliest - Date.now()) + SENT_AFTER_MS;
    const timer = setTimeout(reloadScheduled, Math.min(wait, LONGEST_WAIT_MS));
    return () => clearTimeout(timer);
  }, [earliest, reloadScheduled]);
}
