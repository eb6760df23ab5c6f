/** Holds clicks back while the rest of the app downloads. Browser only. */
import { isDownloaded, scripts } from './scripts.web';

/** What can be pressed, except the choice of the language, which needs no later script. */
const CONTROL = '[tabindex="0"]:not([role=radio])';
const WAITING: KeyframeAnimationOptions = { delay: 300, duration: 600, direction: 'alternate', iterations: Infinity };

/** Controls measure long presses from here. Of a finger's long press, the browser also makes a "contextmenu". */
const PRESS_STARTS = ['pointerdown', 'mousedown', 'touchstart'];

const earlyControl = (event: Event): HTMLElement | null | undefined =>
  isDownloaded() ? null : (event.target as Element).closest?.<HTMLElement>(CONTROL);

/**
 * Most controls need the later script. While it downloads, using them would freeze the page, so the last one used waits
 * instead.
 */
export function holdEarlyClicks(): void {
  let stop = () => {};
  const hold = (event: Event) => {
    const control = earlyControl(event);
    if (!control) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    scripts.ready();
    stop();
    const sign = control.animate({ opacity: 0.4 }, WAITING);
    const forget = scripts.whenLoaded(() => {
      sign.cancel();
      if (event.type === 'contextmenu') control.dispatchEvent(new MouseEvent(event.type, event as MouseEvent));
      else control.click();
    });
    stop = () => {
      sign.cancel();
      forget();
    };
  };
  addEventListener('click', hold, true);
  addEventListener('contextmenu', hold, true);
  addEventListener('keydown', (event) => (event.key === 'Enter' || event.key === ' ') && hold(event), true);
  for (const name of PRESS_STARTS)
    addEventListener(name, (event) => earlyControl(event) && event.stopImmediatePropagation(), true);
}
