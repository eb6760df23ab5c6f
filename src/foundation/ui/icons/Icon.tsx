import { memo } from 'react';
import { type IconName, paths } from '../../iconPaths';
import { drawingOf } from './drawing';

export type { IconName } from '../../iconPaths';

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

interface IconProps {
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
  return drawingOf({ path, size, color, strokeWidth, isDirected: DIRECTED.has(name) });
});
