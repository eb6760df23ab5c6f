/**
 * Tells keyboards and screen readers that another page has opened. Without this, the focus would vanish together with
 * the pressed button, and nothing would be read out.
 */
import { useGlobalSearchParams } from 'expo-router';
import { useEffect } from 'react';
import { isShown, returnFocus } from '@/foundation/ui/lastFocus';

const APP_NAME = document.title;
const LOOK_MS = 100;
/** Pages that load longer than this keep the focus where it is. */
const MAX_LOOKS = 40;

const isOnPage = () => !!document.activeElement?.closest('main') && isShown(document.activeElement);

/** Returns whether the page has the focus now. */
function focusPage(heading: HTMLElement | undefined): boolean {
  // A field of the new page may have taken the focus, or the pressed tab is still there.
  if (isOnPage()) return true;
  returnFocus('main');
  if (isOnPage()) return true;
  const target = heading?.closest('button') ?? heading;
  if (target && target === heading) {
    heading.tabIndex = -1;
    heading.style.outline = 'none';
  }
  target?.focus({ preventScroll: true });
  return !!target;
}

export function usePageFocus(path: string): void {
  // Pages with parameters are about a person, a chat or a shop, whose name must not get into the browser's history.
  const isPersonal = Object.keys(useGlobalSearchParams()).length > 0;
  useEffect(() => {
    if (!path) return;
    let looks = 0;
    const timer = setInterval(() => {
      looks += 1;
      if (looks === MAX_LOOKS) clearInterval(timer);
      // A menu that led to this page has to close first.
      if (document.querySelector('[aria-modal=true]')) return;
      const heading = [...document.querySelectorAll<HTMLElement>('main [role=heading]')].find(
        (one) => one.textContent && isShown(one),
      );
      document.title = heading && !isPersonal ? `${heading.textContent} · ${APP_NAME}` : APP_NAME;
      // A page that the browser has just loaded is read out from its start.
      if (navigator.userActivation?.hasBeenActive === false || focusPage(heading)) clearInterval(timer);
    }, LOOK_MS);
    return () => clearInterval(timer);
  }, [path, isPersonal]);
}
