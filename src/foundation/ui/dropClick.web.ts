const FRESH_STARTS = ['pointerdown', 'keydown'];

/**
 * Swallows the click that the browser sends when a held finger leaves. By then the menu or the ticks for choosing lie
 * where the finger is, and a link below would open.
 */
export function dropClick(): void {
  const stop = () => {
    window.removeEventListener('click', drop, true);
    for (const name of FRESH_STARTS) window.removeEventListener(name, stop, true);
  };
  const drop = (event: Event) => {
    event.stopPropagation();
    event.preventDefault();
    stop();
  };
  window.addEventListener('click', drop, true);
  for (const name of FRESH_STARTS) window.addEventListener(name, stop, true);
}
