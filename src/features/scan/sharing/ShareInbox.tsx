import { router } from 'expo-router';
import { useEffect } from 'react';
import { logFailure } from '@/foundation/errors';
import { shareTarget } from '@/platform/shareTarget';
import { extraOn } from '@/session/extras';
import { usePinDue } from '@/session/pinDue';
import { useSession } from '@/session/SessionProvider';
import { readShare, type SharedIn, sharedIn } from './sharedIn';

function offer(share: SharedIn): void {
  sharedIn.set(share);
  router.push('/share-in');
}

/** Offers photos that the user chose for a chat, if the system ended the app meanwhile and the chat's screen is gone. */
async function offerLost(): Promise<void> {
  const files = await shareTarget.lostMedia();
  if (files.length) offer({ text: '', files });
}

/** Opens content that other apps share. During the PIN prompt, the system keeps it. */
export function ShareInbox() {
  const isGated = usePinDue();
  const isSignedIn = !!useSession().user;
  useEffect(() => {
    if (isSignedIn && !isGated) offerLost().catch((error) => logFailure('Finding a chosen photo again', error));
  }, [isSignedIn, isGated]);
  useEffect(() => {
    if (isGated) return;
    return shareTarget.onShare((pieces) => {
      const share = extraOn('shareIn') && readShare(pieces);
      if (share) offer(share);
    });
  }, [isGated]);
  return null;
}
