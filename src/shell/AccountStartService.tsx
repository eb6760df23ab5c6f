import { router, usePathname } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';
import { logFailure } from '@/foundation/errors';
import { openWithoutBack } from '@/foundation/links/goBack';
import { onKeysNeedRestore } from '@/keys/keyRing';
import { waitForPinCheck } from '@/session/waitForPinCheck';
import { RESTORE_KEYS, startAccount } from './accountStart';

/** Starts the account, and starts it again when the user has left the screen that restores old data. */
export function AccountStart({ userId }: { userId: string }) {
  const path = usePathname();
  const here = useRef(path);
  const restoring = useRef<{ place: string; isThere: boolean } | null>(null);

  const restore = useCallback((place: string) => {
    const isThere = here.current === place;
    restoring.current = { place, isThere };
    if (!isThere) openWithoutBack(place);
  }, []);

  const start = useCallback(() => {
    startAccount(userId, (link) => router.push(link)).then(
      (place) => place && restore(place),
      (error) => logFailure('Starting the account', error),
    );
  }, [userId, restore]);
  useEffect(start, [start]);

  useEffect(
    () => onKeysNeedRestore.add('restoreScreen', async (uid) => (await waitForPinCheck(uid)) && restore(RESTORE_KEYS)),
    [restore],
  );

  useEffect(() => {
    here.current = path;
    const now = restoring.current;
    if (now?.place === path) now.isThere = true;
    else if (now?.isThere) {
      restoring.current = null;
      start();
    }
  }, [path, start]);
  return null;
}
