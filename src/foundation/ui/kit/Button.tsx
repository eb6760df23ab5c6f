import { ActivityIndicator, StyleSheet, Text } from 'react-native';
import { Icon, type IconName } from '../icons/Icon';
import { mainButton } from '../mainButton';
import { colors, fonts, fs, radius, space } from '../theme';
import { Tap } from './Tap';

interface ButtonProps {
  label: string;
  icon?: IconName;
  onPress?: () => void;
  variant?: 'primary' | 'ghost';
  disabled?: boolean;
  /** The button's action is in progress. The button shows a spinner and ignores taps. */
  busy?: boolean;
}

/** The large button of forms. */
export function Button({ label, icon, onPress, variant = 'primary', disabled = false, busy = false }: ButtonProps) {
  const filled = variant === 'primary';
  return (
    <Tap
      role="button"
      {...(filled && mainButton)}
      aria-busy={busy}
      aria-disabled={disabled || busy}
      disabled={disabled || busy}
      onPress={() => onPress?.()}
      style={({ pressed }) => [
        styles.button,
        filled && styles.filled,
        disabled && !busy ? styles.disabled : pressed && styles.pressed,
      ]}
    >
      {icon && !busy && <Icon name={icon} size={19} color={filled ? colors.white : colors.primary} strokeWidth={2.2} />}
      <Text style={[styles.label, filled && styles.onFill, busy && styles.unseen]}>{label}</Text>
      {busy && (
        <ActivityIndicator aria-hidden color={filled ? colors.white : colors.primary} style={StyleSheet.absoluteFill} />
      )}
    </Tap>
  );
}

const styles = StyleSheet.create({
  button: {
    // The button grows, so that a long label in a large text size is not cut off.
    minHeight: 56,
    paddingHorizontal: space(5),
    paddingVertical: space(2),
    borderRadius: radius.lg,
    flexDirection: 'row',
    gap: space(2),
    alignItems: 'center',
    justifyContent: 'center',
  },
  filled: { backgroundColor: colors.primary },
  pressed: { opacity: 0.85 },
  disabled: { opacity: 0.45 },
  label: { flexShrink: 1, fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.primary, textAlign: 'center' },
  // The hidden label keeps the button's size and its name for screen readers.
  unseen: { opacity: 0 },
  onFill: { color: colors.white },
});
