import { useEffect } from 'react';
import { ms } from '@/messaging/mergeMessages';
import type { ChatRoom } from '@/messaging/room/chatRoom';
import { LONGEST_WAIT_MS } from '../state/useLater';

const AFTER_MS = 1500;

/** Looks again whether the user may write when an admin's ban on that has run out. */
export function useRestrictionEnd({ details, refreshDetails }: ChatRoom): void {
  // The value, not the details: these are new after every look.
  const until = details?.me.restrictedUntil;
  useEffect(() => {
    if (!until) return;
    const wait = Math.max(0, ms(until) - Date.now()) + AFTER_MS;
    const timer = setTimeout(refreshDetails, Math.min(wait, LONGEST_WAIT_MS));
    return () => clearTimeout(timer);
  }, [until, refreshDetails]);
}
