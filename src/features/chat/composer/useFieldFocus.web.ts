import { useEffect } from 'react';
import { usesKeys } from '@/foundation/ui/kit/keys';
import { hasMouseAndRoom } from '@/foundation/ui/wideLayout';

/** Focuses the text field when the chat opens or a call ends, so that people with a keyboard can type at once. */
export function useFieldFocus(isFocused: boolean, focus: () => void): void {
  useEffect(() => {
    if (!isFocused || !(hasMouseAndRoom() || usesKeys())) return;
    focus();
    const field = document.activeElement;
    // Puts the cursor at the end of a draft.
    if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length);
  }, [isFocused, focus]);
}
