import { router } from 'expo-router';
import { useEffect } from 'react';
import { shareTarget } from '@/platform/shareTarget';
import { extraOn } from '@/session/extras';
import { usePinDue } from '@/session/pinDue';
import { readShare, sharedIn } from './sharedIn';

/** Opens content that other apps share. During the PIN prompt, the system keeps it. */
export function ShareInbox() {
  const isGated = usePinDue();
  useEffect(() => {
    if (isGated) return;
    return shareTarget.onShare((pieces) => {
      const share = extraOn('shareIn') && readShare(pieces);
      if (!share) return;
      sharedIn.set(share);
      router.push('/share-in');
    });
  }, [isGated]);
  return null;
}
