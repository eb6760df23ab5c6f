/** While the two-step PIN is due, every way into the app leads to its check, however it was opened. */
import { router, usePathname } from 'expo-router';
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/foundation/theme';
import { usePinDue } from './pinDue';
import { useSession } from './SessionProvider';

/** A call can be answered all the same. */
const OPEN = ['/pin-check', '/call'];

export function PinGuard() {
  const { user } = useSession();
  const path = usePathname();
  const isDue = usePinDue();
  const closed = isDue && user !== null && !OPEN.includes(path);

  useEffect(() => {
    if (!closed) return;
    // Whatever lay below would be one press of Back away.
    if (router.canDismiss()) router.dismissAll();
    router.replace('/pin-check');
  }, [closed]);
  return closed ? <View style={styles.cover} /> : null;
}

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, backgroundColor: colors.ground },
});
