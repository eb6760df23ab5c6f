import { hasOwnKeyboard } from '../enterKey';
import { claimBack, isWindowOpen } from './browserBack';

// Every window closes on Escape, so the browser's back button sends that key, which closes the topmost window.
claimBack(isWindowOpen, () => {
  document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }));
});

/**
 * Focuses the chosen row, or else the first control, instead of the list around them. With a physical keyboard, a
 * text field comes before all buttons. The entries of a menu, among which the arrow keys move, come before the
 * reactions above them.
 */
export function focusFirst(window: unknown): void {
  if (!(window instanceof HTMLElement)) return;
  // A field with `autoFocus` has it already. The cursor must not jump to another field, or to the close button.
  if (window.contains(document.activeElement) && document.activeElement?.matches('input, textarea')) return;
  const first =
    window.querySelector('[aria-checked="true"]') ??
    (hasOwnKeyboard() ? window.querySelector('input, textarea') : null) ??
    window.querySelector('[role=menuitem]') ??
    window.querySelector('button, input, textarea, [tabindex="0"]');
  if (first instanceof HTMLElement) first.focus();
}

/** Leaves out the button around a sheet that has a cancel button of its own. Both would have the same name. */
export function skipTwin(around: unknown, inside: unknown): void {
  if (!(around instanceof HTMLElement && inside instanceof HTMLElement)) return;
  const name = around.getAttribute('aria-label');
  const hasTwin = [...inside.querySelectorAll('button')].some(
    (one) => (one.getAttribute('aria-label') ?? one.textContent) === name,
  );
  if (!hasTwin) return;
  around.tabIndex = -1;
  around.ariaHidden = 'true';
}

/** For content that can only be looked at: the keyboard skips everything in it. */
export function skipFocus(view: unknown): void {
  if (view instanceof HTMLElement) view.inert = true;
}

/** Drops the click that the browser fires when a pull ends on the row where it began. */
export function dropPulledClick(): void {
  const drop = (event: Event) => event.stopPropagation();
  window.addEventListener('click', drop, true);
  setTimeout(() => window.removeEventListener('click', drop, true), 0);
}
