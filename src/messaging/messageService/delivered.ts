import { activeUid } from '@/foundation/account';
import { callProcedure } from '@/foundation/procedure';

const DELIVERED_EVERY_MS = 3000;
let lastDelivered = 0;
let deliveredTimer: ReturnType<typeof setTimeout> | undefined;

/** Tells the senders that their messages are here: at once, and for those that come meanwhile once more 3 s later. */
export function markDelivered(): void {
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
