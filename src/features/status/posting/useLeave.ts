import { useCallback, useEffect, useRef } from 'react';
import { goBack } from '@/foundation/links/goBack';

/** Closes the screen when something has ended. One that was left meanwhile must not take another screen with it. */
export function useLeave(): () => void {
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
    };
  }, []);
  return useCallback(() => {
    if (isOpen.current) goBack();
  }, []);
}
