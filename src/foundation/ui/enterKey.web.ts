import type { TextInputKeyPressEvent } from 'react-native';

const WIDE = 700;

/** Somebody with a mouse has a keyboard, too. */
export const hasOwnKeyboard = (): boolean => matchMedia('(hover: hover) and (pointer: fine)').matches;

/** Enter sends where somebody sits at a keyboard; with Shift, and on the keyboard of a touch screen, it begins a new line. */
export function isSendKey(event: TextInputKeyPressEvent): boolean {
  const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
  if (key !== 'Enter' || shiftKey || isComposing) return false;
  if (innerWidth < WIDE || !hasOwnKeyboard()) return false;
  event.preventDefault();
  return true;
}
