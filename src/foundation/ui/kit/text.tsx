/*
 * Renders a heading, muted running text and the logo from one style sheet; callers can restyle the
 * first two, but only resize the logo.
 */
import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native';
import { colors, fonts, fs } from '../theme';

interface FormTextProps {
  children?: ReactNode;
  /**
   * Applied after the default style, so a `color` given here wins while the font and size stay.
   */
  style?: StyleProp<TextStyle>;
}

export function Title({ children, style }: FormTextProps) {
  return (
    <Text role="heading" style={[styles.title, style]}>
      {children}
    </Text>
  );
}

export function Body({ children, style }: FormTextProps) {
  return <Text style={[styles.body, style]}>{children}</Text>;
}

/** The app's name as a logo, which ignores the phone's text size. */
export function Wordmark({ size = 40 }: { size?: number }) {
  // `size` doesn't pass through `fs`, unlike the other texts. The nested dot inherits font and
  // size, and changes only the color.
  return (
    <Text role="img" aria-label="Ruzuvavi" allowFontScaling={false} style={[styles.wordmark, { fontSize: size }]}>
      ruzuvavi<Text style={styles.dot}>.</Text>
    </Text>
  );
}

/**
 * The `fs` calls run once, when the module loads. `lineHeight` needs `fs` too, or larger letters
 * would outgrow their lines.
 */
const styles = StyleSheet.create({
  title: { fontFamily: fonts.display, fontSize: fs(30), color: colors.ink, letterSpacing: -0.5 },
  body: { fontFamily: fonts.body, fontSize: fs(16), lineHeight: fs(23), color: colors.muted },
  wordmark: { fontFamily: fonts.display, color: colors.primary, letterSpacing: -1 },
  dot: { color: colors.forest },
});
