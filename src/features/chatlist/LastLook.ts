import { useIsFocused } from 'expo-router';
import { useLayoutEffect } from 'react';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { lastLook } from '@/platform/lastLook';
import { usePinGate } from '@/session/PinGuard';

/**
 * Lets the next start in a browser show the list at once. A separate component, because it rerenders with each change
 * of the screen, also while the list is hidden.
 */
export function LastLook(): null {
  const [isFocused, isWide, isGated] = [useIsFocused(), useDesktop(), usePinGate()];
  const isKept = isFocused && !isWide && !isGated;
  useLayoutEffect(() => (isKept ? lastLook.keep() : undefined), [isKept]);
  return null;
}
