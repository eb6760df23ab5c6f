import { StyleSheet, Text, View } from 'react-native';
import { Spoken } from '@/foundation/ui/Spoken';
import { fonts, fs, radius, space } from '@/foundation/ui/theme';
import { OVER } from './look';

/** Warns that the call is about to reach its time limit. Touches pass through the banner. */
export const LimitBanner = ({ text, top }: { text: string; top: number }) => (
  <View style={[styles.banner, { top }]}>
    <Spoken text={text} />
    <Text style={styles.text}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  banner: {
    position: 'absolute',
    left: 16,
    right: 16,
    alignItems: 'center',
    pointerEvents: 'none',
  },
  text: {
    maxWidth: 560,
    fontFamily: fonts.bodySemi,
    fontSize: fs(14),
    lineHeight: fs(20),
    color: OVER.ink,
    textAlign: 'center',
    backgroundColor: OVER.panel,
    borderRadius: radius.md,
    overflow: 'hidden',
    paddingHorizontal: space(4),
    paddingVertical: space(2.5),
  },
});
