let count = 0;

/** Labels a window for the screen reader with its first heading, or else with the button that opened it. */
export function nameWindow(window: unknown): void {
  if (!(window instanceof HTMLElement) || window.hasAttribute('aria-label')) return;
  const heading = [...window.querySelectorAll('[role=heading]')].find(({ textContent }) => textContent?.trim());
  const opener = document.activeElement?.closest('button, [role=button]');
  if (heading) {
    count += 1;
    heading.id ||= `heading-${count}`;
    window.setAttribute('aria-labelledby', heading.id);
  } else if (opener) window.setAttribute('aria-label', opener.getAttribute('aria-label') ?? opener.textContent);
}
