import type { View } from 'react-native';

export interface Moved {
  /** How far to the right, in points. */
  x: number;
  opacity?: number;
}

/** Moves a view at once, without drawing anything anew: a gesture moves it many times a second. */
export const moveView = (view: View, { x, opacity = 1 }: Moved): void =>
  view.setNativeProps({ style: { transform: [{ translateX: x }], opacity } });
