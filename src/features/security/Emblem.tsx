import { StyleSheet, View } from 'react-native';
import { Icon } from '@/foundation/ui/icons/Icon';
import { colors } from '@/foundation/ui/theme';

/** The lock icon at the top of the screens about encryption. */
export function Emblem() {
  return (
    <View style={styles.circle}>
      <Icon name="lock" size={30} color={colors.forest} />
    </View>
  );
}

const styles = StyleSheet.create({
  circle: {
    width: 68,
    height: 68,
    borderRadius: 34,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.forestTint,
  },
});
