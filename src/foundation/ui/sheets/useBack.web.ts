import { useEffect, useRef } from 'react';
import { claimBack, isWindowOpen } from './browserBack';

/**
 * While `active`, Escape and the back button call `onBack`, unless a window lies above that takes them for itself. `escape`
 * off: the key is too easily pressed for what would be lost.
 */
export function useBack(active: boolean, onBack: () => void, { escape: hearsEscape = true } = {}): void {
  const latest = useRef(onBack);
  useEffect(() => {
    latest.current = onBack;
  });
  useEffect(() => {
    if (!active) return;
    const pressed = (event: KeyboardEvent) => {
      if (hearsEscape && event.key === 'Escape' && !isWindowOpen()) latest.current();
    };
    const release = claimBack(
      () => !isWindowOpen(),
      () => latest.current(),
    );
    // Windows listen for the key's release; hearing it before them finds them still open.
    document.addEventListener('keyup', pressed, true);
    return () => {
      release();
      document.removeEventListener('keyup', pressed, true);
    };
  }, [active, hearsEscape]);
}
