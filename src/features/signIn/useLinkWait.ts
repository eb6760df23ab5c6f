/** The computer's side of being linked: makes a code, asks now and then whether the phone has answered, and signs in. */
import { useEffect, useState } from 'react';
import { collectLink, deviceName, startLink } from '@/session/linkProtocol';
import { useSession } from '@/session/SessionProvider';

const POLL_MS = 2500;
/** The backend takes the phone's answer for half a minute longer. */
const CODE_LASTS_MS = 270_000;

export type LinkPhase = 'wait' | 'opening' | 'expired' | 'offline' | 'failed';

export interface LinkWait {
  phase: LinkPhase;
  /** The text that the phone scans; null until there is one. */
  qr: string | null;
  /** A new code was asked for and is on its way. */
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
        // By the clock: a computer that slept in between shows no code that has expired.
        if (Date.now() >= end) {
          clearInterval(polls);
          return show('expired');
        }
        if (isAsking) return;
        isAsking = true;
        // A question that was lost is asked again.
        const secrets = await collectLink(link).catch(() => null);
        isAsking = false;
        if (!secrets || isOver) return;
        clearInterval(polls);
        show('opening');
        // Whoever is signed in is led on to the chats.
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
