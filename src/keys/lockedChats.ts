/**
 * Chats that stay hidden until the user unlocks them with the phone's screen lock. Each account has its own list. The
 * native part gets a copy, so that notifications reveal nothing of these chats either.
 */

import { RuzuCall } from '@/foundation/phone/companion';
import { onActiveUid, onOtherTabs } from '@/foundation/stores/account';
import { onPrefsRestored, readPref, writePref } from '@/foundation/stores/prefs';
import { createStore } from '@/foundation/stores/store';
import { appState } from '@/platform/appState';
import { phoneLock } from '@/platform/phoneLock';

const PREF = 'lockedChats';

function stored(): readonly string[] {
  try {
    const list: unknown = JSON.parse(readPref(PREF, '[]'));
    return Array.isArray(list) ? list : [];
  } catch {
    return [];
  }
}

const chats = createStore(stored());
chats.subscribe(syncLockedChats);

export function syncLockedChats(): void {
  RuzuCall.setLockedChats(JSON.stringify(chats.get()));
}

const readAgain = () => chats.set(stored());
onActiveUid(readAgain);
onPrefsRestored.add(PREF, readAgain);
onOtherTabs(PREF, readAgain);

export const isChatLocked = (conv: string): boolean => chats.get().includes(conv);
export const useLockedChats = (): readonly string[] => chats.use();

export function setChatLocked(conv: string, isLocked: boolean): void {
  if (isLocked === isChatLocked(conv)) return;
  const others = chats.get().filter((other) => other !== conv);
  const next = isLocked ? [...others, conv] : others;
  writePref(PREF, JSON.stringify(next));
  chats.set(next);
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
