import type { TextInputKeyPressEvent } from 'react-native';

const WIDE = 700;

/** Enter sends where somebody sits at a keyboard; with Shift, and on the keyboard of a touch screen, it begins a new line. */
export function isSendKey(event: TextInputKeyPressEvent): boolean {
  const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent;
  if (key !== 'Enter' || shiftKey || isComposing) return false;
  if (innerWidth < WIDE || !matchMedia('(hover: hover) and (pointer: fine)').matches) return false;
  event.preventDefault();
  return true;
}
