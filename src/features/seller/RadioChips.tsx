import { StyleSheet, Text, View } from 'react-native';
import { Chip } from '@/foundation/ui/Chip';
import { colors, fonts, fs } from '@/foundation/ui/theme';

interface RadioChipsProps<T> {
  label: string;
  options: readonly { value: T; label: string }[];
  value: T | undefined;
  onChange: (value: T) => void;
  /** A heading on the screen says it already: only the screen reader does. */
  hidesLabel?: boolean;
}

/** One of several to choose, on as many lines as they need. */
export function RadioChips<T extends string | number>({
  label,
  options,
  value,
  onChange,
  hidesLabel,
}: RadioChipsProps<T>) {
  return (
    <View role="radiogroup" aria-label={label}>
      {!hidesLabel && <Text style={styles.label}>{label}</Text>}
      <View style={styles.chips}>
        {options.map((option) => (
          <Chip
            key={option.value}
            label={option.label}
            chosen={option.value === value}
            onPress={() => onChange(option.value)}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  label: { fontFamily: fonts.bodyBold, fontSize: fs(13), color: colors.muted, textTransform: 'uppercase' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 6 },
});
