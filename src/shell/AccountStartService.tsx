import { router, usePathname, useUnstableGlobalHref } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';
import { logFailure } from '@/foundation/errors';
import { mayHoldCall } from '@/foundation/links/callPath';
import { rememberLink } from '@/foundation/links/deferredLink';
import { openWithoutBack } from '@/foundation/links/goBack';
import type { Path } from '@/foundation/links/path';
import { onKeysNeedRestore } from '@/keys/keyRing';
import { startAccount } from './accountStart';

/** Starts the account, and starts it again when the user has left the screen that restores old data. */
export function AccountStart({ userId }: { userId: string }) {
  const path = usePathname();
  const href = useUnstableGlobalHref();
  const here = useRef({ path, href });
  const restoring = useRef<{ place: Path; isThere: boolean } | null>(null);

  const restore = useCallback((place: Path) => {
    const { path, href } = here.current;
    // Closing the screen of a call would end the call. The account starts again when the user leaves it.
    const isThere = path === place || mayHoldCall(path);
    restoring.current = { place, isThere };
    if (isThere) return;
    // The screen that a link or a notification opened comes back afterwards.
    rememberLink(href);
    openWithoutBack(place);
  }, []);

  const start = useCallback(() => {
    const open = (link: Path) => (restoring.current ? rememberLink(link) : router.push(link));
    startAccount(userId, open).then(
      (place) => place && restore(place),
      (error) => logFailure('Starting the account', error),
    );
  }, [userId, restore]);
  useEffect(start, [start]);

  // Starts over, because the offer to restore the chat backup may have failed for the same reason as the keys.
  useEffect(() => onKeysNeedRestore.add('restoreScreen', start), [start]);

  useEffect(() => {
    here.current = { path, href };
    const now = restoring.current;
    if (now?.place === path) now.isThere = true;
    else if (now?.isThere && !mayHoldCall(path)) {
      restoring.current = null;
      start();
    }
  }, [path, href, start]);
  return null;
}
