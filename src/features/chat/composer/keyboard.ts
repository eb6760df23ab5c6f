/**
 * What opens below the field takes the keyboard's place, and gives it back, in the moment in which the keyboard has gone or
 * come: so the field itself never moves.
 */
import { Keyboard, type KeyboardEventName } from 'react-native';

/** Each system tells the one that lets the screen move along with the keyboard. */
const GOES: KeyboardEventName[] = ['keyboardWillHide', 'keyboardDidHide'];
const COMES: KeyboardEventName[] = ['keyboardWillShow', 'keyboardDidShow'];

/** A keyboard that lies on the table never comes up. */
const PATIENCE_MS = 600;

let top = 0;
Keyboard.addListener('keyboardDidShow', ({ endCoordinates }) => {
  top = endCoordinates.screenY;
});

function once(names: KeyboardEventName[], then: () => void): void {
  const done = () => {
    clearTimeout(timer);
    for (const listener of listeners) listener.remove();
    then();
  };
  const timer = setTimeout(done, PATIENCE_MS);
  const listeners = names.map((name) => Keyboard.addListener(name, done));
}

export function hideKeyboard(then: () => void): void {
  if (Keyboard.isVisible()) once(GOES, then);
  else then();
  Keyboard.dismiss();
}

/** Called when the field gets the focus. */
export function whenKeyboardComes(then: () => void): void {
  if (Keyboard.isVisible()) then();
  else once(COMES, then);
}

/** How much of a screen that ends at `bottom` the keyboard covered last; 0 when it was never seen. */
export const keyboardRoom = (bottom: number): number => (top ? Math.max(0, bottom - top) : 0);
