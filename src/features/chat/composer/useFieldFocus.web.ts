import { useEffect } from 'react';
import { hasMouseAndRoom } from '@/foundation/ui/wideLayout';

/** Whoever sits at a keyboard goes on writing as soon as the chat is open. */
export function useFieldFocus(isFocused: boolean, focus: () => void): void {
  useEffect(() => {
    if (!isFocused || !hasMouseAndRoom()) return;
    focus();
    const field = document.activeElement;
    // A draft is gone on with at its end.
    if (field instanceof HTMLTextAreaElement) field.setSelectionRange(field.value.length, field.value.length);
  }, [isFocused, focus]);
}
