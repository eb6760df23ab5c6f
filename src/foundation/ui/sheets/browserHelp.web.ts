import { hasMouseAndRoom } from '../wideLayout';
import { claimBack, isWindowOpen } from './browserBack';

// Every window closes by Escape, so the browser's back button is turned into that key: it closes the topmost one.
claimBack(isWindowOpen, () => {
  document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }));
});

/**
 * Puts the keyboard on the chosen row, or else on the first control, instead of on the list around them. Where it is no
 * keyboard on the screen, a field comes before all buttons.
 */
export function focusFirst(window: unknown): void {
  if (!(window instanceof HTMLElement)) return;
  const first =
    window.querySelector('[aria-checked="true"]') ??
    (hasMouseAndRoom() ? window.querySelector('input, textarea') : null) ??
    window.querySelector('button, input, textarea, [tabindex="0"]');
  if (first instanceof HTMLElement) first.focus();
}

/** For what is only looked at: the keyboard passes over everything in it. */
export function skipFocus(view: unknown): void {
  if (view instanceof HTMLElement) view.inert = true;
}

/** Swallows the click that the browser sends when a pull ends on the row where it began. */
export function dropClick(): void {
  const drop = (event: Event) => event.stopPropagation();
  window.addEventListener('click', drop, true);
  setTimeout(() => window.removeEventListener('click', drop, true), 0);
}
