import { StyleSheet, type ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';

/** The style of every bar at the bottom of a chat. */
export const barStyle: ViewStyle = {
  backgroundColor: colors.surface,
  borderTopWidth: StyleSheet.hairlineWidth,
  borderColor: colors.line,
};
