/**
 * Swaps the keyboard for a panel below the text field, such as the emoji picker, without moving the field. The panel
 * opens before the keyboard hides, and stays until the keyboard is back.
 */
import { Keyboard } from 'react-native';
import { KeyboardController, KeyboardEvents } from 'react-native-keyboard-controller';

/** Timeout for the keyboard to appear. With a hardware keyboard it never does. */
const PATIENCE_MS = 600;
/** Time for the panel's layout before the keyboard hides. */
const LAYOUT_MS = 50;

export function hideKeyboard(then: () => void): void {
  then();
  setTimeout(Keyboard.dismiss, LAYOUT_MS);
}

/** Call this when the text field gets the focus. */
export function whenKeyboardComes(then: () => void): void {
  if (KeyboardController.isVisible()) {
    then();
    return;
  }
  const done = () => {
    clearTimeout(timer);
    coming.remove();
    then();
  };
  const timer = setTimeout(done, PATIENCE_MS);
  const coming = KeyboardEvents.addListener('keyboardDidShow', done);
}
