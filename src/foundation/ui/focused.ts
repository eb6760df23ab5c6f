import { useState } from 'react';
import type { TextInputProps } from 'react-native';

type Handlers = Pick<TextInputProps, 'onFocus' | 'onBlur'>;

/** Whether a text input has the focus. Pass the returned handlers to the input: they also call the given ones. */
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
