import { memo } from 'react';
import { type IconName, paths } from '../../iconPaths';
import { drawingOf } from './drawing';

export type { IconName } from '../../iconPaths';

/** Icons that point along the reading direction. They are mirrored in right-to-left languages. */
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

interface IconProps {
  name: IconName;
  size?: number;
  color?: string;
  /** In units of the 24 × 24 drawing, so that the line scales with the icon. */
  strokeWidth?: number;
}

/** A line icon. Screen readers skip it, because the control around it has the label. */
export const Icon = memo(function Icon({ name, size = 24, color = '#221812', strokeWidth = 1.8 }: IconProps) {
  // Names also come from stored and received data. An unknown icon leaves an empty space.
  const path = Object.hasOwn(paths, name) ? paths[name] : undefined;
  return drawingOf({ path, size, color, strokeWidth, isDirected: DIRECTED.has(name) });
});
