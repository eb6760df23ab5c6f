import { useNavigationContainerRef } from 'expo-router';
import { useEffect } from 'react';

/**
 * The router writes its first history entry before the screens have keys. Going back to that entry would build its
 * screen anew, without its scroll position. Setting the same state again makes the router write the entry once more.
 */
export function useCompleteFirstEntry(isShown: boolean): void {
  const router = useNavigationContainerRef();
  useEffect(() => {
    if (!isShown) return;
    const timer = setTimeout(() => {
      const state = router.current?.getRootState();
      if (state) router.current?.resetRoot(state);
    });
    return () => clearTimeout(timer);
  }, [isShown, router]);
}
