import { StyleSheet, Text, View } from 'react-native';
import { Icon, type IconName } from '@/foundation/ui/icons/Icon';
import { Tap } from '@/foundation/ui/kit';
import { fonts } from '@/foundation/ui/theme';
import { OVER } from './look';

interface ControlProps {
  icon: IconName;
  /** The text for screen readers. It names what a press does, or the current choice, so there is no pressed state. */
  label: string;
  onPress: () => void;
  size: number;
  isActive?: boolean;
  /** The number of items that wait behind the button. */
  badge?: number;
  color?: string;
}

/** A round button of a call. */
export function Control({ icon, label, onPress, size, isActive = false, badge = 0, color }: ControlProps) {
  const shape = { width: size, height: size, borderRadius: size / 2 };
  const back = color ?? (isActive ? OVER.ink : OVER.button);
  return (
    <Tap
      role="button"
      aria-label={badge ? `${label} (${badge})` : label}
      onPress={onPress}
      style={({ pressed }) => [styles.button, shape, { backgroundColor: back }, pressed && styles.pressed]}
    >
      <Icon name={icon} size={24} color={isActive ? OVER.ground : OVER.ink} strokeWidth={icon === 'more' ? 2.8 : 1.9} />
      {badge > 0 && (
        <View style={styles.badge}>
          <Text allowFontScaling={false} style={styles.count}>
            {badge > 9 ? '9+' : badge}
          </Text>
        </View>
      )}
    </Tap>
  );
}

const styles = StyleSheet.create({
  button: { alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.75 },
  badge: {
    position: 'absolute',
    top: -4,
    end: -4,
    minWidth: 20,
    height: 20,
    borderRadius: 10,
    paddingHorizontal: 5,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: OVER.red,
  },
  count: { fontFamily: fonts.bodyBold, fontSize: 12, color: OVER.ink },
});
