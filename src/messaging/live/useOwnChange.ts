import { useEffect } from 'react';
import type { OwnChange } from '../types';
import { onFeedResumed, onGroupChange, onOwnChange } from './chatsFeed';

/** Calls `reload` when the user has changed this on one of their devices. `conv` limits it to one chat. */
export function useOwnChange(wanted: OwnChange, reload: () => unknown, conv?: string): void {
  useEffect(
    () =>
      onOwnChange((what, { conversation_id }) => {
        if (what === wanted && (!conv || conversation_id === conv)) reload();
      }),
    [wanted, reload, conv],
  );
  useEffect(() => onFeedResumed(reload), [reload]);
}

/** One change arrives as several rows, such as that of the group and a system message, and must cost one request. */
const GATHER_MS = 200;

/** Calls `reload` when the members or settings of this group have changed. */
export function useGroupChange(conv: string, reload: () => unknown): void {
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const stop = onGroupChange((changed) => {
      if (changed !== conv) return;
      clearTimeout(timer);
      timer = setTimeout(reload, GATHER_MS);
    });
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [conv, reload]);
  useEffect(() => onFeedResumed(reload), [reload]);
}
