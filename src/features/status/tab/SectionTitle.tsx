import { StyleSheet, Text } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';

export const SectionTitle = ({ children }: { children: string }) => (
  <Text role="heading" aria-level={2} style={styles.title}>
    {children}
  </Text>
);

const styles = StyleSheet.create({
  title: {
    paddingHorizontal: space(3),
    paddingBottom: space(2),
    fontFamily: fonts.bodyBold,
    fontSize: fs(13),
    color: colors.muted,
    textTransform: 'uppercase',
  },
});
