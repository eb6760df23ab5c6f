/** The browser's own drawing: lists hold hundreds, and a component for each of its parts takes several times as long. */
import type { Drawing } from './drawing';

const sheet = document.createElement('style');
// The page turns without a new drawing.
sheet.textContent = ':root[dir=rtl] .icon-directed{transform:scaleX(-1)}';
document.head.append(sheet);

export const drawingOf = ({ path, size, color, strokeWidth, isDirected }: Drawing) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    fill="none"
    aria-hidden
    className={isDirected ? 'icon-directed' : undefined}
  >
    {path && <path d={path} stroke={color} strokeWidth={strokeWidth} strokeLinecap="round" strokeLinejoin="round" />}
  </svg>
);
