import { useEffect } from 'react';
import type { OwnChange } from '../types';
import { onGroupChange, onOwnChange } from './chatsFeed';

/** Calls `reload` when the user has changed this on one of their devices. `conv` limits it to one chat. */
export function useOwnChange(wanted: OwnChange, reload: () => unknown, conv?: string): void {
  useEffect(
    () =>
      onOwnChange((what, { conversation_id }) => {
        if (what === wanted && (!conv || conversation_id === conv)) reload();
      }),
    [wanted, reload, conv],
  );
}

/** Calls `reload` when the members or settings of this group have changed. */
export function useGroupChange(conv: string, reload: () => unknown): void {
  useEffect(
    () =>
      onGroupChange((changed) => {
        if (changed === conv) reload();
      }),
    [conv, reload],
  );
}
