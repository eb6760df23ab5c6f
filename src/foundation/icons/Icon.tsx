import { memo } from 'react';
import Svg, { Path } from 'react-native-svg';
import { layoutDirection } from '@/platform/layoutDirection';
import { type IconName, paths } from './paths';

export type { IconName } from './paths';

/** Icons that point along the reading direction; they turn round where it runs from right to left. */
const DIRECTED: ReadonlySet<string> = new Set<IconName>([
  'back',
  'chevron',
  'forward',
  'list',
  'logout',
  'open',
  'reply',
  'send',
  'share',
  'speaker',
  'speakerOff',
  'undo',
]);

const mirrored = { transform: [{ scaleX: -1 }] };

export interface IconProps {
  name: IconName;
  size?: number;
  color?: string;
  /** In units of the 24 × 24 drawing, so the line grows with the icon. */
  strokeWidth?: number;
}

/** One line icon. It says nothing to the screen reader: the control around it carries the label. */
export const Icon = memo(function Icon({ name, size = 24, color = '#221812', strokeWidth = 1.8 }: IconProps) {
  // Names also come from stored and received data, so one that is not drawn leaves its place empty.
  const path = Object.hasOwn(paths, name) ? paths[name] : undefined;
  const isRightToLeft = layoutDirection.useRightToLeft();
  return (
    <Svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      aria-hidden
      style={isRightToLeft && DIRECTED.has(name) ? mirrored : undefined}
    >
      {path && <Path d={path} stroke={color} strokeWidth={strokeWidth} strokeLinecap="round" strokeLinejoin="round" />}
    </Svg>
  );
});
