/** Tells the backend once per account and edition that the person goes on using the app under the legal documents. */
import { callProcedure } from '@/foundation/backend/procedure';
import { readPref, writePref } from '@/foundation/stores/prefs';

/** Of all documents together. A new edition is accepted anew. */
export const LEGAL_VERSION = '2026-10';

export function recordLegalAcceptance(uid: string): void {
  const mark = `legalV:${uid}`;
  if (readPref(mark, '') === LEGAL_VERSION) return;
  callProcedure('accept_legal', { ver: LEGAL_VERSION }).then(
    () => writePref(mark, LEGAL_VERSION),
    // The next start tries again.
    () => {},
  );
}
