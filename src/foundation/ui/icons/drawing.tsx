/*
 * Draws an icon's path as a line with round ends. The reading direction is read on each call, so
 * an icon on the screen turns around only when it renders again.
 */
import Svg, { Path } from 'react-native-svg';
import { layoutDirection } from '@/platform/layoutDirection';

export interface Drawing {
  /**
   * Without a path, the empty drawing still takes up its size.
   */
  path: string | undefined;
  size: number;
  color: string;
  strokeWidth: number;
  /** Mirrored in right-to-left languages. */
  isDirected: boolean;
}

const mirrored = { transform: [{ scaleX: -1 }] };

export const drawingOf = ({ path, size, color, strokeWidth, isDirected }: Drawing) => (
  <Svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    aria-hidden
    style={isDirected && layoutDirection.isRightToLeft() ? mirrored : undefined}
  >
    {path && <Path d={path} stroke={color} strokeWidth={strokeWidth} strokeLinecap="round" strokeLinejoin="round" />}
  </Svg>
);
