import { StyleSheet, Text } from 'react-native';
import { Tap } from '@/foundation/ui/kit';
import { colors, fonts, fs, radius, space } from '@/foundation/ui/theme';

interface ChipProps {
  label: string;
  /** Absent: it does something instead of standing for a choice. */
  chosen?: boolean;
  onPress: () => void;
}

/** One of several short things to choose, which a second tap takes back. */
export const Chip = ({ label, chosen, onPress }: ChipProps) => (
  <Tap
    role="button"
    // Browsers know the first of a button, phones the second.
    aria-pressed={chosen}
    aria-selected={chosen}
    onPress={onPress}
    style={({ pressed }) => [styles.chip, chosen && styles.chosen, pressed && styles.pressed]}
  >
    <Text style={[styles.label, chosen && styles.onFill]}>{label}</Text>
  </Tap>
);

const styles = StyleSheet.create({
  chip: {
    minWidth: 44,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space(4),
    borderRadius: radius.pill,
    borderWidth: 1.5,
    borderColor: colors.line,
    backgroundColor: colors.surface,
  },
  chosen: { borderColor: colors.primary, backgroundColor: colors.primary },
  pressed: { opacity: 0.8 },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.ink },
  onFill: { color: colors.white },
});
