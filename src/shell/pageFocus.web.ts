/**
 * Tells keyboards and screen readers that another page has opened. Without this, the focus would vanish together with
 * the pressed button, and nothing would be read out.
 */
import { useGlobalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { focusHeading, frontHeading, isShown, returnFocus } from '@/foundation/ui/lastFocus';

const APP_NAME = document.title;
const LOOK_MS = 100;
/** Pages that load longer than this keep the focus where it is. */
const MAX_LOOKS = 40;

const isOnPage = () => !!document.activeElement?.closest('main') && isShown(document.activeElement);

/** Returns whether the page has the focus now. */
function focusPage(): boolean {
  // A field of the new page may have taken the focus, or the pressed tab is still there.
  if (isOnPage()) return true;
  returnFocus();
  return isOnPage() || focusHeading();
}

export function usePageFocus(path: string): void {
  // Pages with parameters are about a person, a chat or a shop, whose name must not get into the browser's history.
  const isPersonal = Object.keys(useGlobalSearchParams()).length > 0;
  useEffect(() => {
    if (!path) return;
    let looks = 0;
    let isDone = false;
    let known: HTMLElement | undefined;
    const timer = setInterval(() => {
      looks += 1;
      if (looks === MAX_LOOKS) clearInterval(timer);
      // A menu that led to this page has to close first.
      if (document.querySelector('[aria-modal=true]')) return;
      const heading = frontHeading();
      // The page before stays on the screen, and keeps the focus, until the new one has loaded.
      if (heading !== known) isDone = false;
      known = heading;
      document.title = heading && !isPersonal ? `${heading.textContent} · ${APP_NAME}` : APP_NAME;
      // A page that the browser has just loaded is read out from its start.
      if (!isDone) isDone = navigator.userActivation?.hasBeenActive === false || focusPage();
    }, LOOK_MS);
    return () => clearInterval(timer);
  }, [path, isPersonal]);
}
