import { useEffect } from 'react';
import { ms } from '@/messaging/mergeMessages';
import type { ChatRoom } from '@/messaging/room/chatRoom';
import { LONGEST_WAIT_MS } from '../state/useLater';

const AFTER_MS = 1500;

/** Checks again whether the user may write when a temporary restriction by an admin has ended. */
export function useRestrictionEnd({ details, refreshDetails }: ChatRoom): void {
  // Depends on the value, not on `details`, which is a new object after each load.
  const until = details?.me.restrictedUntil;
  useEffect(() => {
    if (!until) return;
    const wait = Math.max(0, ms(until) - Date.now()) + AFTER_MS;
    const timer = setTimeout(refreshDetails, Math.min(wait, LONGEST_WAIT_MS));
    return () => clearTimeout(timer);
  }, [until, refreshDetails]);
}
