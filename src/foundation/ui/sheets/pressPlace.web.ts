import type { Box } from './placeNear';

/** A window that opens later than this after a press was not opened by it. */
const RECENT_MS = 2000;
/** Beside a wider element, a menu could open far from the mouse. */
const MAX_WIDTH = 260;

let last: (Box & { at: number }) | undefined;

function recordPress(event: Event): void {
  const control = event.target instanceof Element && event.target.closest('a, button, input, [tabindex], [role]');
  const box = control ? control.getBoundingClientRect() : undefined;
  const isMouse = event instanceof MouseEvent && (event.clientX > 0 || event.clientY > 0);
  if (isMouse && (event.type === 'contextmenu' || !box || box.width > MAX_WIDTH)) {
    last = { x: event.clientX, y: event.clientY, width: 0, height: 0, at: Date.now() };
  } else if (box)
    last = { x: box.x, y: box.y, width: Math.min(box.width, MAX_WIDTH), height: box.height, at: Date.now() };
}
for (const type of ['pointerdown', 'contextmenu', 'keydown']) document.addEventListener(type, recordPress, true);

/** The control or the point of the last press, if that was just now. */
export const pressPlace = (): Box | null => (last && Date.now() - last.at < RECENT_MS ? last : null);
