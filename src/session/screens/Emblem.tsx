import { StyleSheet, Text, View } from 'react-native';
import Animated, { cubicBezier } from 'react-native-reanimated';
import { Icon } from '@/foundation/icons/Icon';
import { reduceMotion } from '@/foundation/motion';
import { colors, fonts, isDark } from '@/foundation/theme';

/** The app's mark between two people who are talking. */
export function Emblem() {
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.stage}>
      <Animated.View style={[styles.mark, arriving(0)]}>
        <Text allowFontScaling={false} style={styles.letter}>
          r<Text style={styles.dot}>.</Text>
        </Text>
      </Animated.View>
      <Animated.View style={[styles.bubble, styles.theirs, arriving(260)]}>
        <View style={[styles.line, { width: 30 }]} />
        <View style={[styles.line, { width: 18 }]} />
      </Animated.View>
      <Animated.View style={[styles.bubble, styles.mine, arriving(620)]}>
        <Icon name="checks" size={24} color="#5C4300" strokeWidth={2.2} />
      </Animated.View>
    </View>
  );
}

/** One after the other, as messages come in. */
const arriving = (delay: number) =>
  reduceMotion()
    ? null
    : ({
        animationName: { from: { opacity: 0, transform: [{ scale: 0.5 }] } },
        animationDuration: 420,
        animationDelay: delay,
        animationFillMode: 'backwards',
        animationTimingFunction: cubicBezier(0.3, 1.5, 0.6, 1),
      } as const);

const styles = StyleSheet.create({
  stage: { width: 200, height: 136, alignItems: 'center', justifyContent: 'center' },
  mark: {
    width: 96,
    height: 96,
    borderRadius: 30,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  letter: { fontFamily: fonts.display, fontSize: 64, lineHeight: 72, color: colors.white },
  dot: { color: colors.gold },
  bubble: {
    position: 'absolute',
    height: 42,
    justifyContent: 'center',
    borderRadius: 17,
    boxShadow: '0px 4px 12px rgba(34,24,18,0.18)',
  },
  theirs: {
    top: 0,
    left: 132,
    gap: 6,
    paddingHorizontal: 14,
    borderBottomLeftRadius: 5,
    backgroundColor: colors.forest,
  },
  line: { height: 5, borderRadius: 3, backgroundColor: isDark ? colors.ground : colors.white, opacity: 0.85 },
  mine: { bottom: 0, left: 14, paddingHorizontal: 12, borderBottomRightRadius: 5, backgroundColor: colors.gold },
});
