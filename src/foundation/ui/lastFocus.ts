/** Remembers where the focus was, because browsers lose it together with the element that had it. */
import { usesKeys } from './kit/keys';

const MAX_RECENT = 40;

/** The elements that had the focus, newest first. Those of closed pages may be garbage collected. */
let recent: WeakRef<HTMLElement>[] = [];
document.addEventListener('focusin', ({ target }) => {
  if (target instanceof HTMLElement) recent = [new WeakRef(target), ...recent].slice(0, MAX_RECENT);
});

export const isShown = (element: Element): boolean =>
  element.getClientRects().length > 0 && !element.closest('[inert], [aria-hidden=true]');

/** On a touch screen, a field would bring up the keyboard. */
const mayReturnTo = (element: HTMLElement) => usesKeys() || !element.matches('input, textarea');

/** If nothing has the focus, gives it back to the element in this place that had it last. */
export function returnFocus(place: string): void {
  const now = document.activeElement;
  if (now && now !== document.body && isShown(now)) return;
  recent
    .map((one) => one.deref())
    .find((one) => one?.closest(place) && isShown(one) && mayReturnTo(one))
    ?.focus({ preventScroll: true });
}
