import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/foundation/ui/theme';

/** The frame of the chat header. All its forms have the same height. */
export const Bar = ({ children }: { children: ReactNode }) => <View style={styles.bar}>{children}</View>;

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: 60,
    paddingHorizontal: 6,
    backgroundColor: colors.surface,
    borderBottomWidth: 1,
    borderBottomColor: colors.lineSoft,
  },
});
