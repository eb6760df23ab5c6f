import { router } from 'expo-router';
import { onActiveUid } from '@/foundation/stores/account';
import { ms } from '@/messaging/mergeMessages';
import type { Message } from '@/messaging/types';

let chosen: readonly Message[] = [];
onActiveUid(() => {
  chosen = [];
});

/** Opens the screen that forwards these messages, the oldest first. */
export function openForward(messages: readonly Message[]): void {
  chosen = [...messages].sort((a, b) => ms(a.created_at) - ms(b.created_at));
  router.push({ pathname: '/forward', params: { ids: chosen.map(({ id }) => id).join() } });
}

/**
 * The messages with these ids as the user has seen them; null if this screen was opened in another way. The backend could answer
 * with words of its own, and the user would send them.
 */
export const chosenMessages = (ids: string): readonly Message[] | null =>
  chosen.length && chosen.map(({ id }) => id).join() === ids ? chosen : null;
