/** What newer browsers tell before they go to another page; older ones leave the screen with all that is open on it. */
interface Leaving extends Event {
  navigationType: 'push' | 'replace' | 'reload' | 'traverse';
  /** False when the app itself goes back. */
  userInitiated: boolean;
}

/** Windows of any kind. The browser's Escape key is theirs, too. */
export const isWindowOpen = (): boolean => !!document.querySelector('[role="dialog"]');

/** While `isOpen`, the browser's back button calls `close` instead of leaving the screen, as on a phone. */
export function claimBack(isOpen: () => boolean, close: () => void): () => void {
  const { navigation } = globalThis as { navigation?: EventTarget };
  const leave = (event: Event) => {
    const { navigationType, userInitiated } = event as Leaving;
    // One press closes one thing: what lay under a window that has just closed stays.
    if (event.defaultPrevented || navigationType !== 'traverse' || !userInitiated || !event.cancelable || !isOpen())
      return;
    event.preventDefault();
    close();
  };
  navigation?.addEventListener('navigate', leave);
  return () => navigation?.removeEventListener('navigate', leave);
}
