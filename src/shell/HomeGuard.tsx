import { usePathname, useSegments } from 'expo-router';
import { useEffect } from 'react';
import { openAlone } from '@/foundation/links/goBack';
import { isLinkPath } from '@/foundation/links/linkForms';
import { useSession } from '@/session/SessionProvider';

/** The ways in, and what one may read before. Links say themselves that somebody has to sign in. */
const OPEN: readonly (string | undefined)[] = [undefined, '(auth)', 'legal'];

/** Whoever is not signed in, or not any more, is led back to the start from wherever they are. */
export function HomeGuard() {
  const { ready, user } = useSession();
  const [first]: (string | undefined)[] = useSegments();
  const path = usePathname();
  const isLost = ready && !user && !OPEN.includes(first) && !isLinkPath(path);
  useEffect(() => {
    if (isLost) openAlone('/');
  }, [isLost]);
  return null;
}
