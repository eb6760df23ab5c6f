/** The effects of a chat being on the screen and of the app being in the foreground. */
import { useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';
import { pauseCurrentVoice } from '@/bubbles/voice/player';
import { useBack } from '@/foundation/ui/sheets/useBack';
import { setOpenChat } from '@/messaging/list/chatInSight';
import { readLocally } from '@/messaging/list/chatList';
import { appState } from '@/platform/appState';
import { NO_SEARCH, type OpenChat } from '../state/chatState';

let shown: string | null = null;

/** Returns whether the chat is visible right now. */
export function useChatFocus({ conv, state, hold }: OpenChat): boolean {
  const isFocused = useIsFocused();
  const [isInFront, setInFront] = useState(() => appState.appPhase() === 'active');
  useEffect(() => appState.onAppPhase((phase) => setInFront(phase === 'active')), []);
  const isActive = isFocused && isInFront;
  useEffect(() => (isActive ? pauseCurrentVoice : undefined), [isActive]);

  // The router's own focus effect would render the whole screen a second time.
  useEffect(() => {
    if (!isFocused) return;
    shown = conv;
    setOpenChat(conv);
    readLocally(conv);
    return () => {
      // The next chat may get the focus before this one loses it.
      if (shown !== conv) return;
      shown = null;
      setOpenChat(null);
    };
  }, [conv, isFocused]);

  const isSelecting = state.use(({ selectedIds }) => selectedIds.length > 0);
  const isSearching = state.use(({ searching }) => searching);
  useBack(isFocused && (isSelecting || isSearching), () => hold(isSelecting ? { selectedIds: [] } : NO_SEARCH));
  return isActive;
}
