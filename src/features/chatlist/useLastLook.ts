import { useIsFocused } from 'expo-router';
import { useLayoutEffect } from 'react';
import { useDesktop } from '@/foundation/ui/wideLayout';
import { lastLook } from '@/platform/lastLook';
import { usePinGate } from '@/session/PinGuard';

/**
 * Lets the next start in a browser show the list at once. `isFirstView` tells whether the list looks as it does after
 * a start, without a search or a filter.
 */
export function useLastLook(isFirstView: boolean): void {
  const [isFocused, isWide, isGated] = [useIsFocused(), useDesktop(), usePinGate()];
  const isKept = isFirstView && isFocused && !isWide && !isGated;
  useLayoutEffect(() => (isKept ? lastLook.keep() : undefined), [isKept]);
}
