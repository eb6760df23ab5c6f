import { hasMouseAndRoom } from '../wideLayout';

/** Tracks the current press on a row of a browser's list. */
export const LONG_PRESS_MS = 300;

/** A finger that moves further than this many points cancels the long press. */
const MOVE_TOLERANCE = 10;
const ENDS = ['pointerup', 'pointercancel', 'blur'];

/** For a held finger, the browser also fires a click and a context menu event. These flags let rows ignore both. */
export const heldPress = { isFinger: false, wasLong: false };

export function followPress(start: PointerEvent, show: (pressed: boolean) => void, onLongPress: () => void): void {
  if (start.button !== 0 || !start.isPrimary) return;
  heldPress.isFinger = start.pointerType === 'touch';
  heldPress.wasLong = false;
  // A mouse has its own button for menus, and selects text while it is held.
  const isMouse = start.pointerType === 'mouse' && hasMouseAndRoom();
  const timer = setTimeout(() => {
    if (isMouse) return;
    heldPress.wasLong = true;
    onLongPress();
  }, LONG_PRESS_MS);
  const moved = ({ clientX, clientY }: PointerEvent) => {
    if (Math.hypot(clientX - start.clientX, clientY - start.clientY) > MOVE_TOLERANCE) clearTimeout(timer);
  };
  const end = () => {
    clearTimeout(timer);
    window.removeEventListener('pointermove', moved);
    for (const name of ENDS) window.removeEventListener(name, end);
    show(false);
    // Some browsers fire the click or the context menu event only after the press has ended.
    setTimeout(() => {
      heldPress.isFinger = false;
      heldPress.wasLong = false;
    });
  };
  window.addEventListener('pointermove', moved);
  for (const name of ENDS) window.addEventListener(name, end);
  show(true);
}
