import type { ReactNode } from 'react';
import type { TextStyle } from 'react-native';

interface FieldHeight {
  /** An invisible copy of the text, rendered behind the field. */
  measure: ReactNode;
  style: TextStyle | undefined;
}

const BY_ITSELF: FieldHeight = { measure: null, style: undefined };

/** The phone's text field grows with its text by itself. */
export function useFieldHeight(_text: string, _look: TextStyle): FieldHeight {
  return BY_ITSELF;
}
