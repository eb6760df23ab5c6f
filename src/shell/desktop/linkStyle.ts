/** How links in the sidebars look while they are open or under the mouse. */
import type { PressableProps, ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';

const here = { backgroundColor: colors.tint };
const pointedAt = { backgroundColor: colors.lineSoft };

export const linkStyle =
  (style: ViewStyle, isHere: boolean): PressableProps['style'] =>
  (state) => [style, isHere ? here : (state.pressed || (state as { hovered?: boolean }).hovered) && pointedAt];

/** Marks the open link for screen readers. Phones don't know this attribute, but have no sidebars either. */
export const current = (isHere: boolean): object => (isHere ? { 'aria-current': 'page' } : {});
