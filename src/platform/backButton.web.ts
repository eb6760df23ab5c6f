import { isAppMoving } from './browserMoves';
import type { BackButton } from './types';

/** Waits for the router, which may still be navigating back from another screen. */
const ROUTER_SETTLE_MS = 1000;

/** The page's index in the history of its tab, or -1 in older browsers. There the back button leaves the screen. */
const historyIndex = (): number => window.navigation?.currentEntry?.index ?? -1;

/** The history entry added last. It is still there when the user comes back from a screen above. */
let added: string | undefined;

export const backButton: BackButton = {
  closeFirst(close) {
    let own = -1;
    const timer = setInterval(() => {
      if (isAppMoving()) return;
      clearInterval(timer);
      if (historyIndex() < 0) return;
      if (window.navigation.currentEntry?.key !== added) {
        // With an unchanged state, the router treats both history entries as the same screen.
        window.history.pushState(window.history.state, '');
        added = window.navigation.currentEntry?.key;
      }
      own = historyIndex();
    }, ROUTER_SETTLE_MS);
    const moved = () => {
      if (historyIndex() < own) close();
    };
    window.addEventListener('popstate', moved);
    return () => {
      clearInterval(timer);
      window.removeEventListener('popstate', moved);
    };
  },
};
