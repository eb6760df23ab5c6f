import { useEffect, useRef } from 'react';
import { CLOSING_MS } from './closing';

/**
 * Lets the menu close first, so that it does not overlap with what the entry opens. Each timer starts after the one
 * before: on a busy device late timers run together, and the closing menu would take the focus from a new field.
 */
const AFTER_CLOSING_MS = 20;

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
    const act = () => {
      // A caller that keeps its menu open gets taps again.
      leaving.current = false;
      action?.();
    };
    // The menu starts to close only when the app has rendered, which can take longer than the time after it.
    setTimeout(() => setTimeout(() => setTimeout(act, AFTER_CLOSING_MS), CLOSING_MS), 0);
  };
}
