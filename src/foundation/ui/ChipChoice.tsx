import { StyleSheet, Text, View } from 'react-native';
import { Chip } from './Chip';
import { colors, fonts, fs } from './theme';

interface ChipChoiceProps<T> {
  label?: string;
  options: readonly { value: T; label: string }[];
  value: T | undefined;
  onChange: (value: T) => void;
  /** The screen already shows the label, so only the screen reader needs it. */
  hidesLabel?: boolean;
  /** A tap on the chosen chip calls `onChange` to clear the choice. */
  canClear?: boolean;
}

/** A choice between several chips, which wrap onto as many lines as they need. */
export function ChipChoice<T extends string | number | null>({
  label,
  options,
  value,
  onChange,
  hidesLabel,
  canClear = false,
}: ChipChoiceProps<T>) {
  return (
    <View role={canClear ? 'group' : 'radiogroup'} aria-label={label}>
      {!!label && !hidesLabel && <Text style={styles.label}>{label}</Text>}
      <View style={styles.chips}>
        {options.map((option) => (
          <Chip
            key={String(option.value)}
            label={option.label}
            chosen={option.value === value}
            toggles={canClear}
            onPress={() => onChange(option.value)}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14), color: colors.inkSoft },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
});
