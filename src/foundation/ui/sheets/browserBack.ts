import { isAppMoving } from '@/platform/browserMoves';

/** Newer browsers fire this event before a navigation. In older ones, the back button leaves the screen at once. */
interface NavigateEvent extends Event {
  navigationType: 'push' | 'replace' | 'reload' | 'traverse';
}

/** Whether a modal window of any kind is open. Such a window also handles the Escape key. */
export const isWindowOpen = (): boolean => !!document.querySelector('[role="dialog"]');

/** While `isOpen`, the browser's back button calls `close` instead of leaving the screen, as on a phone. */
export function claimBack(isOpen: () => boolean, close: () => void): () => void {
  const { navigation } = globalThis as { navigation?: EventTarget };
  const leave = (event: Event) => {
    const { navigationType } = event as NavigateEvent;
    // One press closes one thing: if a window above has handled this event, everything below it stays open.
    if (event.defaultPrevented || navigationType !== 'traverse' || isAppMoving() || !event.cancelable || !isOpen())
      return;
    event.preventDefault();
    close();
  };
  navigation?.addEventListener('navigate', leave);
  return () => navigation?.removeEventListener('navigate', leave);
}
