/**
 * Chats that stay hidden until the user unlocks them with the phone's screen lock. Each account has its own list. The
 * native part gets a copy, so that notifications reveal nothing of these chats either.
 */

import { RuzuCall } from '@/foundation/phone/companion';
import { createAccountList } from '@/foundation/stores/accountList';
import { appState } from '@/platform/appState';
import { phoneLock } from '@/platform/phoneLock';

const chats = createAccountList('lockedChats', (conv): conv is string => typeof conv === 'string');
chats.subscribe(syncLockedChats);

export function syncLockedChats(): void {
  RuzuCall.setLockedChats(JSON.stringify(chats.get()));
}

export const isChatLocked = (conv: string): boolean => chats.get().includes(conv);
export const hasLockedChats = (): boolean => chats.get().length > 0;
export const useLockedChats = (): readonly string[] => chats.use();

export function setChatLocked(conv: string, isLocked: boolean): void {
  if (isLocked === isChatLocked(conv)) return;
  const others = chats.get().filter((other) => other !== conv);
  chats.set(isLocked ? [...others, conv] : others);
}

/** Chats that were unlocked since the app last went to the background. */
const opened = new Set<string>();
appState.onAppPhase((phase) => {
  if (phase === 'background') opened.clear();
});

/**
 * Always true in a browser, which has no screen lock to ask for. Otherwise nobody could open the locked chats that a
 * restored backup brings.
 */
export const lockedChatOpened = (conv: string): boolean => !phoneLock.exists || opened.has(conv);
export const markLockedChatOpened = (conv: string): void => void opened.add(conv);
