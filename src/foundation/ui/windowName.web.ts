let count = 0;

/** Gives a window that says nothing of itself the name of its first heading, or else of the button that opened it. */
export function nameWindow(window: unknown): void {
  if (!(window instanceof HTMLElement) || window.hasAttribute('aria-label')) return;
  const heading = window.querySelector('[role=heading]');
  if (heading) {
    count += 1;
    heading.id ||= `heading-${count}`;
    return window.setAttribute('aria-labelledby', heading.id);
  }
  const opener = document.activeElement?.closest('button, [role=button]');
  const name = opener?.getAttribute('aria-label') ?? opener?.textContent;
  if (name) window.setAttribute('aria-label', name);
}
