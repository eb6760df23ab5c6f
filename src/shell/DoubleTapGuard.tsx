import { usePathname } from 'expo-router';
import { useLayoutEffect } from 'react';
import { forgetPress } from '@/foundation/ui/kit/Tap';

/** While a screen slides in, the button that opened it is still under the finger. */
export function DoubleTapGuard() {
  const path = usePathname();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another path is another screen.
  useLayoutEffect(forgetPress, [path]);
  return null;
}
