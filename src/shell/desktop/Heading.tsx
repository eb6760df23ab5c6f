/*
 * Draws the small uppercase title above a group of links, exposed to screen readers as a level 2
 * heading.
 */
import { StyleSheet, Text } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';

/** The heading above a group of links. */
export const Heading = ({ text }: { text: string }) => (
  <Text role="heading" aria-level={2} style={styles.heading}>
    {text}
  </Text>
);

/**
 * `alignSelf` keeps the text as wide as its words instead of stretching it across the column.
 */
const styles = StyleSheet.create({
  heading: {
    alignSelf: 'flex-start',
    marginTop: space(5),
    marginBottom: space(1.5),
    paddingHorizontal: space(3),
    fontFamily: fonts.bodyBold,
    fontSize: fs(12),
    color: colors.muted,
    textTransform: 'uppercase',
  },
});
