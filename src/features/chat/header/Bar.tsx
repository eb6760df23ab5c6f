import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { colors } from '@/foundation/ui/theme';

/** The top of the chat in each of its forms, all as high as each other. */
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
