/** Redirects every route to the PIN check while the two-step PIN is due. */
import { usePathname, useUnstableGlobalHref } from 'expo-router';
import { useEffect, useLayoutEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { isCallPath } from '@/foundation/links/callPath';
import { rememberLink } from '@/foundation/links/deferredLink';
import { openWithoutBack } from '@/foundation/links/goBack';
import { ruleWindows } from '@/foundation/ui/AppWindow';
import { colors } from '@/foundation/ui/theme';
import { usePinDue } from './pinDue';
import { useSession } from './SessionProvider';

/** Whether only the PIN check may show now. Calls can still be answered. */
export function usePinGate(): boolean {
  const { user } = useSession();
  const path = usePathname();
  return usePinDue() && user !== null && !isCallPath(path);
}

export function PinGuard() {
  const href = useUnstableGlobalHref();
  const isGated = usePinGate();
  const closed = usePathname() !== '/pin-check' && isGated;

  useLayoutEffect(() => {
    ruleWindows('pinCheck', isGated ? 'hidden' : 'free');
    return () => ruleWindows('pinCheck', 'free');
  }, [isGated]);

  useEffect(() => {
    if (!closed) return;
    // The screen that a link or a notification opened comes back after the check.
    rememberLink(href);
    openWithoutBack('/pin-check');
  }, [closed, href]);
  return closed ? <View style={styles.cover} /> : null;
}

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, backgroundColor: colors.ground },
});
