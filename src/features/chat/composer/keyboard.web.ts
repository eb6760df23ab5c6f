import { Keyboard } from 'react-native';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';

/** With a hardware keyboard the user can keep typing while a panel is open below the text field. */
export function hideKeyboard(then: () => void): void {
  if (!hasOwnKeyboard()) Keyboard.dismiss();
  then();
}

export const whenKeyboardComes = (then: () => void): void => then();
