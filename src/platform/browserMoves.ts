/** The app's own steps through the browser's history. A busy browser takes them only after a second or more. */

/** After this time there was nothing to go to. The browser doesn't tell. */
export const MAX_MOVE_MS = 5000;

let isMoving = false;
let timer: ReturnType<typeof setTimeout>;
const land = () => {
  isMoving = false;
};
const go = history.go.bind(history);
history.go = (steps) => {
  isMoving = true;
  clearTimeout(timer);
  timer = setTimeout(land, MAX_MOVE_MS);
  go(steps);
};
addEventListener('popstate', land);

/**
 * Whether the app itself is going back. The event "navigate" has `userInitiated` for this, but in Firefox that is false
 * for the browser's back button too.
 */
export const isAppMoving = (): boolean => isMoving;
