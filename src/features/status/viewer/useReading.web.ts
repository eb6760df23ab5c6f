import { type FocusEvent, useState } from 'react';
import { usesKeys } from '@/foundation/ui/kit/keys';

/** Browsers don't tell whether a screen reader is on, but its user moves the focus from control to control. */
export function useReading() {
  const [isHeld, setHeld] = useState(false);
  const handlers = {
    onFocus: ({ target }: FocusEvent<HTMLElement>) => setHeld(usesKeys() && target.tabIndex >= 0),
    onBlur: () => setHeld(false),
  };
  return { isHeld, needsButton: false, handlers };
}
