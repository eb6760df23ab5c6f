import { useEffect, useRef } from 'react';

/** Leaves the menu time to close, so that what the entry opens does not meet it. */
const CHOICE_DELAY = 180;

/**
 * The one way out of a menu: closes it, then runs the chosen entry's action, once, even if the menu is gone by then.
 * Taps that come while the menu closes do nothing.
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
      // A caller that keeps its menu open gets the next tap again.
      leaving.current = false;
      action?.();
    }, CHOICE_DELAY);
  };
}
