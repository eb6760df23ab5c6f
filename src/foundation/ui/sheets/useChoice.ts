import { useEffect, useRef } from 'react';

/** Lets the menu close first, so that it does not overlap with what the entry opens. */
const CHOICE_DELAY = 180;

/**
 * Closes a menu and then runs the chosen action once, even if the menu is unmounted by then.
 * Ignores taps while the menu closes.
 */
export function useChoice(visible: boolean, onClose: () => void): (action?: () => void) => void {
  const leaving = useRef(false);
  useEffect(() => {
    if (visible) leaving.current = false;
  }, [visible]);
  return (action) => {
    if (!visible || leaving.current) return;
    leaving.current = true;
    onClose();
    setTimeout(() => {
      // A caller that keeps its menu open gets taps again.
      leaving.current = false;
      action?.();
    }, CHOICE_DELAY);
  };
}
