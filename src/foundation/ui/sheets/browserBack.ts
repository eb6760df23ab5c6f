/** Newer browsers fire this event before a navigation. In older ones, the back button leaves the screen at once. */
interface NavigateEvent extends Event {
  navigationType: 'push' | 'replace' | 'reload' | 'traverse';
}

/** A page moves within this time, unless there is nothing to go back to. */
const MOVE_MS = 2000;

/**
 * Whether the app itself is going back. The event has `userInitiated` for this, but in Firefox that is false for the
 * browser's back button too.
 */
let isAppMoving = false;
let timer: ReturnType<typeof setTimeout>;
const settle = () => {
  isAppMoving = false;
};
const go = history.go.bind(history);
history.go = (steps) => {
  isAppMoving = true;
  clearTimeout(timer);
  timer = setTimeout(settle, MOVE_MS);
  go(steps);
};
addEventListener('popstate', settle);

/** Whether a modal window of any kind is open. Such a window also handles the Escape key. */
export const isWindowOpen = (): boolean => !!document.querySelector('[role="dialog"]');

/** While `isOpen`, the browser's back button calls `close` instead of leaving the screen, as on a phone. */
export function claimBack(isOpen: () => boolean, close: () => void): () => void {
  const { navigation } = globalThis as { navigation?: EventTarget };
  const leave = (event: Event) => {
    const { navigationType } = event as NavigateEvent;
    // One press closes one thing: if a window above has handled this event, everything below it stays open.
    if (event.defaultPrevented || navigationType !== 'traverse' || isAppMoving || !event.cancelable || !isOpen())
      return;
    event.preventDefault();
    close();
  };
  navigation?.addEventListener('navigate', leave);
  return () => navigation?.removeEventListener('navigate', leave);
}
