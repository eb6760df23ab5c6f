import { useEffect } from 'react';
import { hasMouseAndRoom } from '@/foundation/ui/wideLayout';

/** Focuses the text field when the chat opens, so that desktop users can type at once. */
export function useFieldFocus(isFocused: boolean, focus: () => void): void {
  useEffect(() => {
    if (!isFocused || !hasMouseAndRoom()) return;
    focus();
    const field = document.activeElement;
    // Puts the cursor at the end of a draft.
    if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length);
  }, [isFocused, focus]);
}
