/*
 * Draws a disc inside a slightly larger press target and swaps its tick for a spinner while `busy`
 * is set. The caller owns both states: this code only blocks presses and reports them through
 * `onPress`.
 */
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Icon } from './icons/Icon';
import { Tap } from './kit';
import { mainButton } from './mainButton';
import { colors } from './theme';

interface SaveButtonProps {
  /** Text for the screen reader. */
  label: string;
  disabled: boolean;
  busy: boolean;
  onPress: () => void;
}

/** The round save button with a tick, at the end of a form's top bar. */
export function SaveButton({ label, disabled, busy, onPress }: SaveButtonProps) {
  // Being busy blocks presses as well, so a second tap can't start the action again. Only
  // `disabled` without `busy` dims the disc, which keeps the spinner at full strength.
  const isOff = disabled || busy;
  return (
    <Tap
      role="button"
      {...mainButton}
      aria-label={label}
      aria-busy={busy}
      aria-disabled={isOff}
      disabled={isOff}
      onPress={onPress}
      style={styles.target}
    >
      {({ pressed }) => (
        <View style={[styles.disc, pressed && styles.pressed, disabled && !busy && styles.disabled]}>
          {busy ? (
            <ActivityIndicator color={colors.white} />
          ) : (
            <Icon name="check" size={22} color={colors.white} strokeWidth={2.4} />
          )}
        </View>
      )}
    </Tap>
  );
}

/**
 * The target is 48 wide and the disc 44, so a press up to 2 points beside the disc still counts.
 */
const styles = StyleSheet.create({
  target: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center', borderRadius: 24 },
  disc: {
    width: 44,
    height: 44,
    borderRadius: 22,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: colors.primary,
  },
  pressed: { opacity: 0.8 },
  disabled: { opacity: 0.4 },
});
