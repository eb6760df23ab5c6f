import { StyleSheet, type ViewStyle } from 'react-native';
import { colors } from '@/foundation/ui/theme';

/** What stands at the foot of a chat. */
export const barStyle: ViewStyle = {
  backgroundColor: colors.surface,
  borderTopWidth: StyleSheet.hairlineWidth,
  borderColor: colors.line,
};
