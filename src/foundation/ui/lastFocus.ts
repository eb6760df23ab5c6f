/** Gives the focus back, because browsers lose it together with the element that had it. */
import { usesKeys } from './kit/keys';

const LOOK_MS = 100;
/** What a key press closes or replaces is gone after this many looks. */
const MAX_LOOKS = 40;

/** The elements on the page that had the focus, newest first. */
let recent: WeakRef<HTMLElement>[] = [];
/** Behind the last element, the Tab key moves the focus out of the page. */
let hasTabbedOut = false;

function remember({ target }: FocusEvent): void {
  hasTabbedOut = false;
  if (!(target instanceof HTMLElement)) return;
  const others = recent.filter((one) => one.deref() !== target && one.deref()?.isConnected);
  recent = [new WeakRef(target), ...others];
}

// Not `focusin`, which never comes if a closing window takes the focus from a new field.
document.addEventListener('focus', remember, true);

export const isShown = (element: Element): boolean =>
  element.getClientRects().length > 0 && !element.closest('[inert], [aria-hidden=true]');

const isBusy = (element: Element): boolean => element.matches('[aria-busy=true]');

const mayReturnTo = (element: HTMLElement): boolean =>
  // On a touch screen, a field would bring up the keyboard.
  (usesKeys() || !element.matches('input, textarea')) && (isBusy(element) || !element.matches(':disabled'));

/** The open window, or else the page. */
const front = () => (document.querySelector('[aria-modal=true]') ? '[aria-modal=true]' : 'main');

export const frontHeading = (): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>(`${front()} [role=heading]`)].find(
    (one) => one.textContent && isShown(one),
  );

/** For pages without a heading. A mouse user would see a frame around the tab. */
const openTab = () => (usesKeys() ? document.querySelector<HTMLElement>('main [role=tab][aria-selected=true]') : null);

/** Tells screen readers where they are. Returns whether there is anything to focus. */
export function focusHeading(): boolean {
  const heading = frontHeading();
  const target = heading?.closest('button') ?? heading ?? openTab();
  if (target && target === heading) {
    heading.tabIndex = -1;
    heading.style.outline = 'none';
  }
  target?.focus({ preventScroll: true });
  return !!target;
}

/**
 * If nothing has the focus, gives it back to the element in the open window or on the page that had it last, or else to
 * the heading. Returns false while that element is a button whose action is still in progress.
 */
export function returnFocus(): boolean {
  const now = document.activeElement;
  if (hasTabbedOut || (now && now !== document.body && isShown(now))) return true;
  const place = front();
  const last = recent.map((one) => one.deref()).find((one) => one?.closest(place) && isShown(one) && mayReturnTo(one));
  if (last && isBusy(last)) return false;
  if (last) last.focus({ preventScroll: true });
  else if (usesKeys()) focusHeading();
  return true;
}

let timer: ReturnType<typeof setInterval>;

/** The pressed control may disappear, or be disabled while it works. */
function keepFocus({ key }: KeyboardEvent): void {
  // Set until another element gets the focus.
  hasTabbedOut = key === 'Tab' && document.activeElement !== document.body;
  if (key !== 'Enter' && key !== ' ' && key !== 'Escape') return;
  clearInterval(timer);
  let looks = 0;
  timer = setInterval(() => {
    if (returnFocus()) looks += 1;
    if (looks === MAX_LOOKS || !usesKeys()) clearInterval(timer);
  }, LOOK_MS);
}

addEventListener('keydown', keepFocus, true);
