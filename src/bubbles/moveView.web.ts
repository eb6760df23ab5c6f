import type { View } from 'react-native';
import type { Moved } from './moveView';

export function moveView(view: View, { x, opacity = 1 }: Moved): void {
  if (!(view instanceof HTMLElement)) return;
  view.style.transform = x ? `translateX(${x}px)` : '';
  view.style.opacity = opacity < 1 ? String(opacity) : '';
}
