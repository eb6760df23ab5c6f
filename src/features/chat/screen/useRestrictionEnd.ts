import { useEffect } from 'react';
import { serverNow } from '@/foundation/backend/backend';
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
    // If the device's clock were ahead, the check would come too early, and there is only one.
    const wait = Math.max(0, ms(until) - serverNow()) + AFTER_MS;
    const timer = setTimeout(refreshDetails, Math.min(wait, LONGEST_WAIT_MS));
    return () => clearTimeout(timer);
  }, [until, refreshDetails]);
}
