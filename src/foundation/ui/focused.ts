import { useState } from 'react';
import type { TextInputProps } from 'react-native';

type Handlers = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Whether a text input has the focus, for the frame around it. The input takes these handlers, which call those of its user. */
export function useFocused({ onFocus, onBlur }: Handlers): [boolean, Handlers] {
  const [focused, setFocused] = useState(false);
  const handlers: Handlers = {
    onFocus(event) {
      setFocused(true);
      onFocus?.(event);
    },
    onBlur(event) {
      setFocused(false);
      onBlur?.(event);
    },
  };
  return [focused, handlers];
}
