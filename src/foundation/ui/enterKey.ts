import type { TextInputKeyPressEvent } from 'react-native';

/** Whether a field may take the focus by itself. Not on a phone, where the keyboard would cover half of the screen. */
export const hasOwnKeyboard = (): boolean => false;

/** On a phone, Enter starts a new line, and only the button sends. */
export function isSendKey(_event: TextInputKeyPressEvent): boolean {
  return false;
}
