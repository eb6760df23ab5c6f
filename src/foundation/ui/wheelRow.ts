import type { ScrollView } from 'react-native';

/** Lets the mouse wheel scroll a row sideways. Returns a function that stops it. */
export function scrollByWheel(_row: ScrollView | null): (() => void) | undefined {
  return undefined;
}
