import { useEffect, useRef } from 'react';
import { claimBack, isWindowOpen } from './browserBack';
import { useEscape } from './escapeKey';

/**
 * While `active`, Escape and the back button call `onBack`, unless a window above handles them. Set `escape` to false
 * where an accidental press of the key would lose too much.
 */
export function useBack(active: boolean, onBack: () => void, { escape: hearsEscape = true } = {}): void {
  const latest = useRef(onBack);
  useEffect(() => {
    latest.current = onBack;
  });
  useEscape(active, () => hearsEscape && onBack());
  useEffect(() => {
    if (!active) return;
    return claimBack(
      () => !isWindowOpen(),
      () => latest.current(),
    );
  }, [active]);
}
