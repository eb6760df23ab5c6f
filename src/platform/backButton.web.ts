import type { BackButton } from './types';

/** The router may still be on its way back from another screen. */
const SETTLED_MS = 300;

/** Where the page stands in the history of its tab. Older browsers do not tell: there the button leaves the screen. */
const place = (): number => window.navigation?.currentEntry?.index ?? -1;

export const backButton: BackButton = {
  closeFirst(close) {
    let own = -1;
    const timer = setTimeout(() => {
      if (place() < 0) return;
      // With the same state, the router takes both entries for the same screen.
      window.history.pushState(window.history.state, '');
      own = place();
    }, SETTLED_MS);
    const moved = () => {
      if (place() < own) close();
    };
    window.addEventListener('popstate', moved);
    return () => {
      clearTimeout(timer);
      window.removeEventListener('popstate', moved);
    };
  },
};
