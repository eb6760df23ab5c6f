import { useEffect, useRef } from 'react';

/** While `active`, the Escape key calls `onBack`, unless a window lies above that takes it for itself. */
export function useBack(active: boolean, onBack: () => void): void {
  const latest = useRef(onBack);
  useEffect(() => {
    latest.current = onBack;
  });
  useEffect(() => {
    if (!active) return;
    const pressed = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && !document.querySelector('[role="dialog"]')) latest.current();
    };
    // Windows listen for the key's release; hearing it before them finds them still open.
    document.addEventListener('keyup', pressed, true);
    return () => document.removeEventListener('keyup', pressed, true);
  }, [active]);
}
