/** Whether the user works with the keys of a keyboard. The phone's screen reader keeps track of the focus by itself. */
export const usesKeys = (): boolean => false;

/** For a list of buttons among which the arrow keys move. */
export const walkedList = {};

/** For the main button of a screen that opens by itself. */
export function takeFocus(_button: unknown): void {}

/** For a control that replaces the pressed one. */
export function focusWithKeys(_control: unknown): void {}
