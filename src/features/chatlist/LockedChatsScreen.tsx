import { useIsFocused } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { goBack } from '@/foundation/goBack';
import { useI18n } from '@/i18n/engine';
import { useAppLocked } from '@/keys/appLock';
import { lockedChatOpened, useLockedChats } from '@/keys/lockedChats';
import { useChats } from '@/messaging/ChatsProvider';
import { appState } from '@/platform/appState';
import { AsideScreen } from './AsideScreen';
import { openLocked } from './actions';

export function LockedChatsScreen() {
  const { t } = useI18n();
  const { chats } = useChats();
  const locked = useLockedChats();
  const isOwner = useOwner(locked);
  const rows = chats?.filter((row) => locked.includes(row.conversation_id)) ?? [];
  return (
    <AsideScreen title={t.lockedChats} hint={t.lockedChatsHint} none={t.noLockedChats} rows={isOwner ? rows : null} />
  );
}

/** Whether the phone's owner has shown that it is them since the app was last left. Asks them, and leaves the screen to others. */
function useOwner(locked: readonly string[]): boolean {
  const { t } = useI18n();
  const [isOwner, setOwner] = useState(() => locked.every(lockedChatOpened));
  const [isAway, setAway] = useState(() => appState.appPhase() === 'background');
  const isOnTop = useIsFocused();
  const isAppLocked = useAppLocked();
  const isAsking = useRef(false);

  useEffect(
    () =>
      appState.onAppPhase((phase) => {
        setAway(phase === 'background');
        if (phase === 'background') setOwner(false);
      }),
    [],
  );
  useEffect(() => {
    if (isOwner || isAway || !isOnTop || isAppLocked || isAsking.current) return;
    isAsking.current = true;
    openLocked(locked, t).then((answer) => {
      isAsking.current = false;
      if (answer) setOwner(true);
      else goBack();
    });
  }, [isOwner, isAway, isOnTop, isAppLocked, locked, t]);
  return isOwner;
}
