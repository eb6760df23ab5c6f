let isPressed = false;
const follow = ({ type }: Event) => {
  isPressed = type === 'pointerdown';
};
for (const name of ['pointerdown', 'pointerup', 'pointercancel']) window.addEventListener(name, follow, true);

const FRESH_STARTS = ['pointerdown', 'keydown'];

/**
 * Drops the click that the browser fires when the finger lifts after a long press. By then the opened menu or a link
 * may lie under the finger and would react to the click.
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

/** Each new window calls this: the click of a finger that is still down was not meant for it. */
export function dropHeldClick(): void {
  if (isPressed) dropClick();
}
