import { callProcedure } from '@/foundation/backend/procedure';
import { activeUid } from '@/foundation/stores/account';

const DELIVERED_EVERY_MS = 3000;
let lastDelivered = 0;
let deliveredTimer: ReturnType<typeof setTimeout> | undefined;

/**
 * Checks of the open chats: whether the chat sends read marks at once. These imply delivery, so no separate report is
 * needed.
 */
export const readMarkChecks = new Set<(conv: string) => boolean>();

/**
 * Reports received messages as delivered: at once, and those of the next 3 s with one more request. `conv`: the only
 * chat with new messages.
 */
export function markDelivered(conv?: string): void {
  if (conv && [...readMarkChecks].some((isRead) => isRead(conv))) return;
  if (deliveredTimer) return;
  const wait = lastDelivered + DELIVERED_EVERY_MS - Date.now();
  if (wait > 0) {
    deliveredTimer = setTimeout(() => {
      deliveredTimer = undefined;
      // The user may have signed out meanwhile.
      if (activeUid()) markDelivered();
    }, wait);
    return;
  }
  lastDelivered = Date.now();
  callProcedure('mark_delivered').catch(() => {});
}
