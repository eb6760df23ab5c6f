import { usePathname, useSegments } from 'expo-router';
import { useEffect } from 'react';
import { openWithoutBack } from '@/foundation/links/goBack';
import { isLinkPath } from '@/foundation/links/linkForms';
import { useSession } from '@/session/SessionProvider';

/** Routes that are open without a sign-in. Link screens ask for the sign-in themselves. */
const OPEN_ROUTES: readonly (string | undefined)[] = [undefined, '(auth)', 'legal'];

/** Sends users who are not signed in, or no longer, back to the start from any other screen. */
export function HomeGuard() {
  const { ready, user } = useSession();
  const [first]: (string | undefined)[] = useSegments();
  const path = usePathname();
  const mustLeave = ready && !user && !OPEN_ROUTES.includes(first) && !isLinkPath(path);
  useEffect(() => {
    if (mustLeave) openWithoutBack('/');
  }, [mustLeave]);
  return null;
}
