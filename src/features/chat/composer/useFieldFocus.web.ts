import { useEffect } from 'react';
import { hasOwnKeyboard } from '@/foundation/ui/enterKey';
import { usesKeys } from '@/foundation/ui/kit/keys';
import { besideList } from '@/messaging/list/openChat';

/** Focuses the text field when the chat opens or a call ends, so that people with a keyboard can type at once. */
export function useFieldFocus(isFocused: boolean, focus: () => void): void {
  useEffect(() => {
    if (!isFocused || !(hasOwnKeyboard() || usesKeys())) return;
    focus();
    const field = document.activeElement;
    // Puts the cursor at the end of a draft.
    if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length);
  }, [isFocused, focus]);
  // Pressing the open chat's own row in the list takes the focus from the field.
  useEffect(() => {
    if (isFocused && hasOwnKeyboard()) return besideList.subscribe(() => besideList.get() && focus());
  }, [isFocused, focus]);
}
