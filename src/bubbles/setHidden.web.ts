import type { View } from 'react-native';

export function setHidden(view: View, hidden: boolean): void {
  if (view instanceof HTMLElement) view.style.opacity = hidden ? '0' : '';
}
