/** Lets the keyboard do what the mouse does, with the keys that people know from other programs. */

/** Browsers turn keys into clicks only on their own buttons and links, not on elements with these roles. */
const PRESSED_BY_KEYS = ['tab', 'radio', 'checkbox', 'switch', 'link', 'button', 'option', 'menuitem']
  .map((role) => `[role=${role}]:not(button, a[href], input)`)
  .join();

/** The elements among which the arrow keys move, by the element around them. */
const WALKED = {
  '[role=menu]': '[role=menuitem]',
  '[role=tablist]': '[role=tab]',
  '[role=radiogroup]': '[role=radio]',
  '[data-walked]': '[role=button], [role=checkbox]',
};

export const walkedList = { dataSet: { walked: '' } };

const STEPS: Record<string, number> = { ArrowUp: -1, ArrowLeft: -1, ArrowDown: 1, ArrowRight: 1 };

/** Whoever pressed a key this recently may still be typing. */
const TYPING_MS = 2000;

let wasKey = false;
let lastKeyAt = Number.NEGATIVE_INFINITY;

/** Whether the user pressed a key after the last tap or click. */
export const usesKeys = (): boolean => wasKey;

/** Focuses the main button of a screen that opens by itself, unless the next letter typed would press it. */
export function takeFocus(button: unknown): void {
  if (button instanceof HTMLElement && performance.now() - lastKeyAt > TYPING_MS) button.focus();
}

/** Focuses the control that replaces the one whose key the user pressed. */
export function focusWithKeys(control: unknown): void {
  if (wasKey && control instanceof HTMLElement) control.focus();
}

/** The element that the focus moves to, if this key moves it. */
function neighbour(from: Element, key: string): HTMLElement | undefined {
  const group = from.closest(Object.keys(WALKED).join());
  if (!group) return;
  const [, entries] = Object.entries(WALKED).find(([selector]) => group.matches(selector))!;
  const all = [...group.querySelectorAll<HTMLElement>(entries)];
  const index = all.indexOf(from as HTMLElement);
  if (index < 0) return;
  if (key === 'Home') return all[0];
  if (key === 'End') return all.at(-1);
  if (!STEPS[key]) return;
  const isMirrored = /Left|Right/.test(key) && getComputedStyle(group).direction === 'rtl';
  return all.at((index + (isMirrored ? -STEPS[key] : STEPS[key])) % all.length);
}

function pressKey(event: KeyboardEvent): void {
  wasKey = true;
  lastKeyAt = performance.now();
  const { key, target } = event;
  if (event.altKey || event.ctrlKey || event.metaKey || !(target instanceof HTMLElement)) return;
  const next = neighbour(target, key);
  if (next) next.focus();
  else if ((key === 'Enter' || key === ' ') && target.matches(PRESSED_BY_KEYS)) {
    // A held key would switch on and off again.
    if (!event.repeat) target.click();
  } else return;
  event.preventDefault();
  event.stopPropagation();
}

// Before React's own listeners, which would handle some of these keys again.
document.body.addEventListener('keydown', pressKey, true);
addEventListener('pointerdown', () => (wasKey = false), true);

/** The latest typed text, and how much of it is after the caret. */
let typed = '';
let afterCaret = 0;

const isTextInput = (target: EventTarget | null): target is HTMLInputElement & { selectionStart: number } =>
  target instanceof HTMLInputElement && target === document.activeElement && target.selectionStart !== null;

function noteCaret({ target }: Event): void {
  if (!isTextInput(target)) return;
  typed = target.value;
  afterCaret = typed.length - target.selectionStart;
}

function restoreCaret({ target }: Event): void {
  if (!isTextInput(target) || target.value === typed) return;
  const at = Math.max(0, target.value.length - afterCaret);
  target.setSelectionRange(at, at);
}

// When a field changes what was typed, such as "1234" to "1,234", React's update moves the caret to the end.
addEventListener('input', noteCaret, true);
addEventListener('input', restoreCaret);
