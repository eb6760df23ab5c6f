import { useEffect, useRef } from 'react';
import { showAlert } from '@/foundation/alerts';
import { onSuspended } from '@/foundation/backend/requests';
import { useI18n } from '@/i18n/engine';
import { useSession } from '@/session/SessionProvider';
import { myBanStatus } from './noticeService';

const FIRST_CHECK_MS = 4000;
const CHECK_INTERVAL_MS = 3_600_000;

/**
 * Tells a suspended user the reason and signs them out. The backend already refuses their requests. Remounts per
 * account.
 */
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
      // An empty string is a valid reason. Only null means "not suspended".
      if (isOver || reason === null || reason === undefined) return;
      isOver = true;
      const { admBannedTitle, admBannedBody, admBannedContact } = texts.current;
      showAlert(admBannedTitle, `${admBannedBody(reason)}\n\n${admBannedContact}`);
      signOut().catch(() => {});
    };
    const first = setTimeout(check, FIRST_CHECK_MS);
    const next = setInterval(check, CHECK_INTERVAL_MS);
    // The hourly check may be far away, so a request refused because of a suspension triggers one immediately.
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
