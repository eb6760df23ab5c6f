import { Keyboard } from 'react-native';

/** Whoever sits at a keyboard goes on typing while something is open below the field. */
export function hideKeyboard(then: () => void): void {
  if (!matchMedia('(hover: hover) and (pointer: fine)').matches) Keyboard.dismiss();
  then();
}

export const whenKeyboardComes = (then: () => void): void => then();

/** The browser makes the page smaller by itself. */
export const keyboardRoom = (): number => 0;
