import { usePathname } from 'expo-router';
import { useLayoutEffect } from 'react';
import { forgetPress } from '@/foundation/ui/kit/Tap';

/** Ignores the second half of a double tap that opened another screen, because it would open the screen twice. */
export function DoubleTapGuard() {
  const path = usePathname();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another path is another screen.
  useLayoutEffect(forgetPress, [path]);
  return null;
}
