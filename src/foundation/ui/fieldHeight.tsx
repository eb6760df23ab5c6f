import type { ReactNode } from 'react';
import type { TextStyle } from 'react-native';

interface FieldHeight {
  /** Drawn behind the field, unseen. */
  measure: ReactNode;
  style: TextStyle | undefined;
}

const BY_ITSELF: FieldHeight = { measure: null, style: undefined };

/** The phone's field grows with its text. */
export function useFieldHeight(_text: string, _look: TextStyle): FieldHeight {
  return BY_ITSELF;
}
