import type { ReactNode } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { Screen } from './kit';
import { space } from './theme';

/** From this window width on, the buttons follow the text. On a phone they are at the bottom, near the thumb. */
const WIDE = 640;

interface LandingPageProps {
  children?: ReactNode;
  /** Buttons. */
  footer?: ReactNode;
}

/** The page that a link opens: a few words about its target, and the possible actions. */
export function LandingPage({ children, footer }: LandingPageProps) {
  const isWide = useWindowDimensions().width >= WIDE;
  return (
    <Screen narrow>
      <View style={[styles.page, isWide && styles.together]}>
        <View aria-live="polite" style={[styles.middle, !isWide && styles.fill]}>
          {children}
        </View>
        <View style={styles.footer}>{footer}</View>
      </View>
    </Screen>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1 },
  together: { justifyContent: 'center' },
  middle: { alignItems: 'center', justifyContent: 'center', gap: space(2), padding: space(6) },
  fill: { flexGrow: 1 },
  footer: { gap: space(1), paddingHorizontal: space(5), paddingTop: space(2), paddingBottom: space(4) },
});
