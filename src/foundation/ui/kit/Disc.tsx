import { StyleSheet, View } from 'react-native';
import Animated, { ZoomIn } from 'react-native-reanimated';
import { Icon, type IconName } from '../icons/Icon';
import { reduceMotion } from '../motion';
import { colors } from '../theme';

export const DISC = 46;

/** The visible part of the composer's main button. */
export function Disc({ icon }: { icon: IconName }) {
  return (
    <View style={styles.disc}>
      <Animated.View key={icon} entering={reduceMotion() ? undefined : ZoomIn.duration(140)}>
        <Icon name={icon} size={23} color={colors.white} strokeWidth={2} />
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  disc: {
    width: DISC,
    height: DISC,
    borderRadius: DISC / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
});
