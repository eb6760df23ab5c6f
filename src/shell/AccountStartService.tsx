import { router, usePathname } from 'expo-router';
import { useCallback, useEffect, useRef } from 'react';
import { logFailure } from '@/foundation/errors';
import { openAlone } from '@/foundation/links/goBack';
import { onKeysNeedRestore } from '@/keys/keyRing';
import { pinPassed } from '@/session/pinPassed';
import { RESTORE_KEYS, startAccount } from './accountStart';

/** Runs the start of an account, and once more when the person has left the screen that brings old data back. */
export function AccountStart({ userId }: { userId: string }) {
  const path = usePathname();
  const here = useRef(path);
  const restoring = useRef<{ place: string; isThere: boolean } | null>(null);

  const restore = useCallback((place: string) => {
    const isThere = here.current === place;
    restoring.current = { place, isThere };
    if (!isThere) openAlone(place);
  }, []);

  const start = useCallback(() => {
    startAccount(userId, (link) => router.push(link)).then(
      (place) => place && restore(place),
      (error) => logFailure('Starting the account', error),
    );
  }, [userId, restore]);
  useEffect(start, [start]);

  useEffect(
    () => onKeysNeedRestore.add('restoreScreen', async (uid) => (await pinPassed(uid)) && restore(RESTORE_KEYS)),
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
