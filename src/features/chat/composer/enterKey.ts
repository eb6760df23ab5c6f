import type { TextInputKeyPressEvent } from 'react-native';

/** On a phone every key writes: the button sends. */
export function isSendKey(_event: TextInputKeyPressEvent): boolean {
  return false;
}
