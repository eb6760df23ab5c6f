import type { View } from 'react-native';

export interface Moved {
  /** Offset to the right, in points. */
  x: number;
  opacity?: number;
}

/** Moves a view without a React render, because a gesture moves it many times a second. */
export const moveView = (view: View, { x, opacity = 1 }: Moved): void =>
  view.setNativeProps({ style: { transform: [{ translateX: x }], opacity } });
