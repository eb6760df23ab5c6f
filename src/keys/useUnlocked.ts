import { useIsFocused, useNavigation } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { useI18n } from '@/i18n/engine';
import { appLocked, canUseBiometrics, unlockWithPhone, useAppLocked } from './appLock';
import { isChatLocked, lockedChatOpened, markLockedChatOpened } from './lockedChats';

/** Asks for the phone's screen lock before a locked chat opens. Calls `leave` when that fails. */
export function useUnlocked(conv: string, leave: () => void): boolean {
  const { t } = useI18n();
  const isOnTop = useIsFocused();
  const navigation = useNavigation();
  const isAppLocked = useAppLocked();
  const [isUnlocked, setUnlocked] = useState(() => !isChatLocked(conv) || lockedChatOpened(conv));
  const isAsking = useRef(false);
  const isMounted = useRef(false);

  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new language or callback must not ask again.
  useEffect(() => {
    // The phone shows one prompt at a time, and the app's own comes first. At the app's start, it gets locked after this
    // screen has rendered.
    if (isUnlocked || !isOnTop || appLocked() || isAsking.current) return;
    const ask = async () => {
      isAsking.current = true;
      const canAsk = await canUseBiometrics();
      if (!canAsk) showAlert('', t.noFingerprint);
      const isOwner = canAsk && (await unlockWithPhone(t.unlockChat, t.cancel));
      isAsking.current = false;
      if (!isMounted.current) return;
      if (isOwner) {
        markLockedChatOpened(conv);
        setUnlocked(true);
      } else if (navigation.isFocused()) leave();
      // Otherwise a call has opened above this screen. The user is asked again after it.
    };
    ask();
  }, [isUnlocked, isOnTop, isAppLocked]);
  return isUnlocked;
}
