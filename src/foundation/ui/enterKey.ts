import type { TextInputKeyPressEvent } from 'react-native';

/** Whether a field may take the focus by itself: on a phone the keyboard would cover half of the screen. */
export const hasOwnKeyboard = (): boolean => false;

/** On a phone every key writes: the button sends. */
export function isSendKey(_event: TextInputKeyPressEvent): boolean {
  return false;
}
