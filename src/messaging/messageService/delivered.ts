import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';

const DELIVERED_EVERY_MS = 3000;
let lastDelivered = 0;
let deliveredTimer: ReturnType<typeof setTimeout> | undefined;

/** Each tells of an open chat whether its senders hear at once that the user has read: that says as much. */
export const readsAtOnce = new Set<(conv: string) => boolean>();

/**
 * Tells the senders that their messages are here: at once, and for those that come meanwhile once more 3 s later. `conv`: it
 * is only about that chat.
 */
export function markDelivered(conv?: string): void {
  if (conv && [...readsAtOnce].some((isRead) => isRead(conv))) return;
  if (deliveredTimer) return;
  const wait = lastDelivered + DELIVERED_EVERY_MS - Date.now();
  if (wait > 0) {
    deliveredTimer = setTimeout(() => {
      deliveredTimer = undefined;
      // Whoever it was for may have signed out.
      if (activeUid()) markDelivered();
    }, wait);
    return;
  }
  lastDelivered = Date.now();
  callProcedure('mark_delivered').catch(() => {});
}
