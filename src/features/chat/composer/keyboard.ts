/**
 * What opens below the field stands in the keyboard's place: it is there before the keyboard goes, and stays until the keyboard
 * has come. So the field itself never moves.
 */
import { Keyboard } from 'react-native';
import { KeyboardController, KeyboardEvents } from 'react-native-keyboard-controller';

/** A keyboard that lies on the table never comes up. */
const PATIENCE_MS = 600;
/** In this time what opens has found its place. */
const LAYOUT_MS = 50;

let height = 0;
KeyboardEvents.addListener('keyboardDidShow', (event) => {
  height = event.height;
});

export function hideKeyboard(then: () => void): void {
  then();
  setTimeout(Keyboard.dismiss, LAYOUT_MS);
}

/** Called when the field gets the focus. */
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

/** How high the keyboard stood last above the system's own bar, which takes `inset`; 0 when it was never seen. */
export const keyboardRoom = (inset: number): number => Math.max(0, height - inset);
