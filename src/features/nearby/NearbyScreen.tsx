/** People nearby who want to be found see each other here, for an hour at a time. */
import { Redirect, useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';
import { serverNow } from '@/foundation/backend/backend';
import { useSession } from '@/session/SessionProvider';
import { AroundPage } from './AroundPage';
import { useFollowing } from './following';
import { HiddenPage } from './HiddenPage';
import { OffPage } from './OffPage';
import { useNearby } from './status';

const TICK_MS = 30_000;

export function NearbyScreen() {
  const { user } = useSession();
  const nearby = useNearby();
  const [now, setNow] = useState(serverNow);
  useFocusEffect(
    useCallback(() => {
      setNow(serverNow());
      const timer = setInterval(() => setNow(serverNow()), TICK_MS);
      return () => clearInterval(timer);
    }, []),
  );
  const { enabled, visibleUntil } = nearby.status;
  const isVisible = enabled && (visibleUntil ?? 0) > now;
  useFollowing(isVisible, nearby);

  if (!user) return <Redirect href="/welcome" />;
  if (!enabled) return <OffPage nearby={nearby} />;
  if (!isVisible) return <HiddenPage nearby={nearby} />;
  return <AroundPage nearby={nearby} until={visibleUntil!} />;
}
