import { usePathname } from 'expo-router';
import { useLayoutEffect } from 'react';
import { forgetPress } from '@/foundation/ui/kit/Tap';

/** Ignores taps while a screen slides in: a double tap would press its button twice. */
export function DoubleTapGuard() {
  const path = usePathname();
  // biome-ignore lint/correctness/useExhaustiveDependencies: another path is another screen.
  useLayoutEffect(forgetPress, [path]);
  return null;
}
