import { useEffect, useRef } from 'react';
import { showAlert } from '@/foundation/alerts';
import { onSuspended } from '@/foundation/backend/requests';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import { myBanStatus } from './noticeService';

const FIRST_MS = 4000;
const EVERY_MS = 3_600_000;

/** Tells whom the team suspended why, and signs them out. The backend refuses them already. Mounted anew for each account. */
export function BanCheck() {
  const { t } = useI18n();
  const { signOut } = useSession();
  const texts = useRef(t);
  useEffect(() => {
    texts.current = t;
  });
  useEffect(() => {
    let isOver = false;
    const check = async () => {
      const reason = (await myBanStatus().catch(() => null))?.reason;
      // An empty reason is one too.
      if (isOver || reason === null || reason === undefined) return;
      isOver = true;
      const { admBannedTitle, admBannedBody, admBannedContact } = texts.current;
      showAlert(admBannedTitle, `${admBannedBody(reason)}\n\n${admBannedContact}`);
      signOut().catch(() => {});
    };
    const first = setTimeout(check, FIRST_MS);
    const next = setInterval(check, EVERY_MS);
    // Whoever was suspended since then learns it with the first thing that is refused.
    const stopListening = onSuspended(check);
    return () => {
      isOver = true;
      stopListening();
      clearTimeout(first);
      clearInterval(next);
    };
  }, [signOut]);
  return null;
}
