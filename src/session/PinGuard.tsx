/** While the two-step PIN is due, every way into the app leads to its check, however it was opened. */
import { usePathname, useUnstableGlobalHref } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { isCallPath } from '@/foundation/links/callPath';
import { rememberLink } from '@/foundation/links/deferredLink';
import { openAlone } from '@/foundation/links/goBack';
import { colors } from '@/foundation/ui/theme';
import { usePinDue } from './pinDue';
import { useSession } from './SessionProvider';

export function PinGuard() {
  const { user } = useSession();
  const path = usePathname();
  const href = useUnstableGlobalHref();
  const isDue = usePinDue();
  // A call can be answered all the same.
  const closed = isDue && user !== null && path !== '/pin-check' && !isCallPath(path);

  useEffect(() => {
    if (!closed) return;
    // What a link or a notification had opened comes back after the check.
    rememberLink(href);
    openAlone('/pin-check');
  }, [closed, href]);
  return closed ? <View style={styles.cover} /> : null;
}

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, backgroundColor: colors.ground },
});
