/** How the links of the frame show where one is, and what the mouse points at. */
import type { PressableProps, ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';

const here = { backgroundColor: colors.tint };
const pointedAt = { backgroundColor: colors.lineSoft };

export const hovers =
  (style: ViewStyle, isHere: boolean): PressableProps['style'] =>
  (state) => [style, isHere ? here : (state.pressed || (state as { hovered?: boolean }).hovered) && pointedAt];

/** What a screen reader says of the link that is open; the phone, which has no frame, doesn't know it. */
export const current = (isHere: boolean): object => (isHere ? { 'aria-current': 'page' } : {});
