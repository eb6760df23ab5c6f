import { useEffect, useRef } from 'react';
import { BackHandler } from 'react-native';

/** While `active`, the system's back button calls `onBack` and does nothing else. */
export function useBack(active: boolean, onBack: () => void, _options?: { escape: boolean }): void {
  const latest = useRef(onBack);
  useEffect(() => {
    latest.current = onBack;
  });
  useEffect(() => {
    if (!active) return;
    const claim = BackHandler.addEventListener('hardwareBackPress', () => {
      latest.current();
      return true;
    });
    return () => claim.remove();
  }, [active]);
}
