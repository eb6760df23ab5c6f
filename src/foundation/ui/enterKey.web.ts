import type { TextInputKeyPressEvent } from 'react-native';

/** Half of a small laptop's screen is still wider than any phone. */
const WIDE = 600;

/** Whether there is a physical keyboard. A device with a mouse usually has one. */
export const hasOwnKeyboard = (): boolean => matchMedia('(hover: hover) and (pointer: fine)').matches;

/** Enter sends on a physical keyboard. With Shift, or on a touch screen, it starts a new line. */
export function isSendKey(event: TextInputKeyPressEvent): boolean {
  const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
  if (key !== 'Enter' || shiftKey || isComposing) return false;
  if (innerWidth < WIDE || !hasOwnKeyboard()) return false;
  event.preventDefault();
  return true;
}
