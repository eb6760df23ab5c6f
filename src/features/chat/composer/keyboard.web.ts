import { Keyboard } from 'react-native';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';

/** Whoever sits at a keyboard goes on typing while something is open below the field. */
export function hideKeyboard(then: () => void): void {
  if (!hasOwnKeyboard()) Keyboard.dismiss();
  then();
}

export const whenKeyboardComes = (then: () => void): void => then();
