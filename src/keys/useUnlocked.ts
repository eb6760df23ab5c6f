import { useEffect, useState } from 'react';
import { showAlert } from '@/foundation/alerts';
import { useI18n } from '@/i18n/engine';
import { canUseBiometrics, unlockWithPhone } from './appLock';
import { isChatLocked, lockedChatOpened, markLockedChatOpened } from './lockedChats';

/** Asks for the phone's screen lock before a locked chat opens. Calls `leave` when that fails. */
export function useUnlocked(conv: string, leave: () => void): boolean {
  const { t } = useI18n();
  const [isUnlocked, setUnlocked] = useState(() => !isChatLocked(conv) || lockedChatOpened(conv));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the prompt shows once per mount.
  useEffect(() => {
    if (isUnlocked) return;
    let isCurrent = true;
    const ask = async () => {
      const canAsk = await canUseBiometrics();
      if (!canAsk) showAlert('', t.noFingerprint);
      const isOwner = canAsk && (await unlockWithPhone(t.unlockChat, t.cancel));
      if (!isCurrent) return;
      if (!isOwner) return leave();
      markLockedChatOpened(conv);
      setUnlocked(true);
    };
    ask();
    return () => {
      isCurrent = false;
    };
  }, []);
  return isUnlocked;
}
