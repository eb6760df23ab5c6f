/** Plain SVG elements: lists hold hundreds of icons, and a component for each part takes several times as long. */
import type { Drawing } from './drawing';

const sheet = document.createElement('style');
// Mirrors the icons without a rerender. As on phones, a long text beside an icon doesn't make it smaller.
sheet.textContent = ':root[dir=rtl] .icon-directed{transform:scaleX(-1)} svg[aria-hidden]{flex-shrink:0}';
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
