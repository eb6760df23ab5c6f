import type { BackButton } from './types';

/** Waits for the router, which may still be navigating back from another screen. In Firefox that can take long. */
const ROUTER_SETTLE_MS = 1000;

/** The page's index in the history of its tab, or -1 in older browsers. There the back button leaves the screen. */
const historyIndex = (): number => window.navigation?.currentEntry?.index ?? -1;

export const backButton: BackButton = {
  closeFirst(close) {
    let own = -1;
    const timer = setTimeout(() => {
      if (historyIndex() < 0) return;
      // With an unchanged state, the router treats both history entries as the same screen.
      window.history.pushState(window.history.state, '');
      own = historyIndex();
    }, ROUTER_SETTLE_MS);
    const moved = () => {
      if (historyIndex() < own) close();
    };
    window.addEventListener('popstate', moved);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('popstate', moved);
    };
  },
};
