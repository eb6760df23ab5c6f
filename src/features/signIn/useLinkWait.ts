/** Links a computer, on the computer's side: creates a code, polls until the phone has confirmed, and signs in. */
import { useEffect, useState } from 'react';
import { collectLink, deviceName, startLink } from '@/session/linkProtocol';
import { useSession } from '@/session/SessionProvider';

const POLL_MS = 2500;
/** 30 seconds less than on the backend, so that a phone that scans the code at the last moment can still confirm. */
const CODE_LASTS_MS = 270_000;

export type LinkPhase = 'wait' | 'opening' | 'expired' | 'offline' | 'failed';

export interface LinkWait {
  phase: LinkPhase;
  /** Content of the QR code, null while loading. */
  qr: string | null;
  /** True while a new code is being created. */
  isRenewing: boolean;
  renew: () => void;
}

export function useLinkWait(): LinkWait {
  const { signInLinked } = useSession();
  const [attempt, setAttempt] = useState(0);
  const [shown, setShown] = useState({ attempt: -1, phase: 'wait' as LinkPhase, qr: null as string | null });

  useEffect(() => {
    let isOver = false;
    let polls: ReturnType<typeof setInterval> | undefined;
    const show = (phase: LinkPhase, qr: string | null = null) => {
      if (!isOver) setShown({ attempt, phase, qr });
    };

    const wait = async () => {
      const link = await startLink(deviceName());
      if (isOver) return;
      show('wait', link.qr);
      const end = Date.now() + CODE_LASTS_MS;
      let isAsking = false;
      polls = setInterval(async () => {
        // Compares clock times, because timers pause while the computer sleeps.
        if (Date.now() >= end) {
          clearInterval(polls);
          return show('expired');
        }
        if (isAsking) return;
        isAsking = true;
        // After a network error the next poll tries again.
        const secrets = await collectLink(link).catch(() => null);
        isAsking = false;
        if (!secrets || isOver) return;
        clearInterval(polls);
        show('opening');
        // A successful sign-in redirects to the chats.
        if (!(await signInLinked(secrets))) show('failed');
      }, POLL_MS);
    };
    wait().catch(() => show('offline'));

    return () => {
      isOver = true;
      clearInterval(polls);
    };
  }, [attempt, signInLinked]);

  return {
    phase: shown.phase,
    qr: shown.qr,
    isRenewing: shown.attempt !== attempt,
    renew: () => setAttempt(attempt + 1),
  };
}
