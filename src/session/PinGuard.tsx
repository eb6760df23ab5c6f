/**
 * Redirects every route to the PIN check while the two-step PIN is due. On a new device it covers the account until the
 * backend has told whether there is a PIN: somebody with the SMS code but not the PIN must see nothing of it.
 */
import { usePathname, useUnstableGlobalHref } from 'expo-router';
import { useEffect, useLayoutEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { isCallPath } from '@/foundation/links/callPath';
import { rememberLink } from '@/foundation/links/deferredLink';
import { openWithoutBack } from '@/foundation/links/goBack';
import { AppCover } from '@/foundation/ui/AppCover';
import { ruleWindows } from '@/foundation/ui/AppWindow';
import { WaitingScreen } from '@/foundation/ui/lazyViews';
import { colors } from '@/foundation/ui/theme';
import { usePinDue, usePinUnknown } from './pinDue';
import { useSession } from './SessionProvider';

/** Whether the account's screens must not show now. Calls can still be answered. */
export function usePinGate(): boolean {
  const { user } = useSession();
  const path = usePathname();
  const [isDue, isUnknown] = [usePinDue(), usePinUnknown(user?.id)];
  return (isDue || isUnknown) && user !== null && !isCallPath(path);
}

export function PinGuard() {
  const href = useUnstableGlobalHref();
  const [isDue, isGated] = [usePinDue(), usePinGate()];
  const closed = usePathname() !== '/pin-check' && isGated;

  useLayoutEffect(() => {
    ruleWindows('pinCheck', isGated ? 'hidden' : 'free');
    return () => ruleWindows('pinCheck', 'free');
  }, [isGated]);

  useEffect(() => {
    if (!closed || !isDue) return;
    // The screen that a link or a notification opened comes back after the check.
    rememberLink(href);
    openWithoutBack('/pin-check');
  }, [closed, isDue, href]);
  if (!closed) return null;
  if (isDue) return <View style={[styles.cover, StyleSheet.absoluteFill]} />;
  return (
    <AppCover style={styles.cover}>
      <WaitingScreen failed={false} retry={() => {}} />
    </AppCover>
  );
}

const styles = StyleSheet.create({
  cover: { flex: 1, backgroundColor: colors.ground },
});
