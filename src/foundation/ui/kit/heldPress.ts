import { hasMouseAndRoom } from '../wideLayout';

/** Follows the one press that is under way in the rows of a browser's list. */
export const LONG_PRESS_MS = 300;

/** A finger that moves further than this many points cancels the long press. */
const STILL = 10;
const ENDS = ['pointerup', 'pointercancel', 'blur'];

/** The browser tells of a held finger once more, as a click and as the wish for its own menu. */
export const heldPress = { isFinger: false, wasLong: false };

export function followPress(start: PointerEvent, show: (pressed: boolean) => void, onLongPress: () => void): void {
  if (start.button !== 0 || !start.isPrimary) return;
  heldPress.isFinger = start.pointerType === 'touch';
  heldPress.wasLong = false;
  // A mouse has a button for menus, and marks words while it is held.
  const isMouse = start.pointerType === 'mouse' && hasMouseAndRoom();
  const timer = setTimeout(() => {
    if (isMouse) return;
    heldPress.wasLong = true;
    onLongPress();
  }, LONG_PRESS_MS);
  const moved = ({ clientX, clientY }: PointerEvent) => {
    if (Math.hypot(clientX - start.clientX, clientY - start.clientY) > STILL) clearTimeout(timer);
  };
  const end = () => {
    clearTimeout(timer);
    window.removeEventListener('pointermove', moved);
    for (const name of ENDS) window.removeEventListener(name, end);
    show(false);
    // Some browsers send the click or the menu only after the end.
    setTimeout(() => {
      heldPress.isFinger = false;
      heldPress.wasLong = false;
    });
  };
  window.addEventListener('pointermove', moved);
  for (const name of ENDS) window.addEventListener(name, end);
  show(true);
}
