/** Records on the backend, once per account and version, that the user has accepted the legal documents. */
import { callProcedure } from '@/foundation/backend/procedure';
import { readPref, writePref } from '@/foundation/stores/prefs';

/** One version for all documents. A new version must be accepted again. */
export const LEGAL_VERSION = '2026-10';

export function recordLegalAcceptance(uid: string): void {
  const mark = `legalV:${uid}`;
  if (readPref(mark, '') === LEGAL_VERSION) return;
  callProcedure('accept_legal', { ver: LEGAL_VERSION }).then(
    () => writePref(mark, LEGAL_VERSION),
    // The app tries again at the next start.
    () => {},
  );
}
