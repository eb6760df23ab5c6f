import type { Box } from './placeNear';

/** A window that opens later than this after a press was not opened by it. */
const RECENT_MS = 2000;
/** Beside anything wider, a menu could open far from the mouse. */
const WIDEST = 260;

let last: (Box & { at: number }) | undefined;

function note(event: Event): void {
  const control = event.target instanceof Element && event.target.closest('a, button, input, [tabindex], [role]');
  const box = control ? control.getBoundingClientRect() : undefined;
  const isMouse = event instanceof MouseEvent && (event.clientX > 0 || event.clientY > 0);
  if (isMouse && (event.type === 'contextmenu' || !box || box.width > WIDEST)) {
    last = { x: event.clientX, y: event.clientY, width: 0, height: 0, at: Date.now() };
  } else if (box) last = { x: box.x, y: box.y, width: Math.min(box.width, WIDEST), height: box.height, at: Date.now() };
}
for (const type of ['pointerdown', 'contextmenu', 'keydown']) document.addEventListener(type, note, true);

/** The control or the point that was pressed last, if that was just now. */
export const pressPlace = (): Box | null => (last && Date.now() - last.at < RECENT_MS ? last : null);
