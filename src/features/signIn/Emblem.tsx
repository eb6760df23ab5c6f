import { StyleSheet, Text, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors, fonts, isDark } from '@/foundation/ui/theme';
import { Arriving } from './Arriving';

/** The app's logo between two chatting people. */
export function Emblem() {
  return (
    <View aria-hidden importantForAccessibility="no-hide-descendants" style={styles.stage}>
      <Arriving after={0} style={styles.mark}>
        <Text allowFontScaling={false} style={styles.letter}>
          r<Text style={styles.dot}>.</Text>
        </Text>
      </Arriving>
      <Arriving after={260} style={[styles.bubble, styles.theirs]}>
        <View style={[styles.line, { width: 30 }]} />
        <View style={[styles.line, { width: 18 }]} />
      </Arriving>
      <Arriving after={620} style={[styles.bubble, styles.mine]}>
        <Icon name="checks" size={24} color="#5C4300" strokeWidth={2.2} />
      </Arriving>
    </View>
  );
}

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
