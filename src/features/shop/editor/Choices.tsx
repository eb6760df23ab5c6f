import { StyleSheet, Text, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { Chip } from '../Chip';

interface ChoicesProps<T> {
  label?: string;
  options: readonly { value: T; label: string }[];
  value: T;
  onChange: (value: T) => void;
}

export function Choices<T extends string | number | null>({ label, options, value, onChange }: ChoicesProps<T>) {
  return (
    <View role="group" aria-label={label} style={styles.choices}>
      {!!label && <Text style={styles.label}>{label}</Text>}
      <View style={styles.chips}>
        {options.map((option) => (
          <Chip
            key={String(option.value)}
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
  choices: { gap: space(2) },
  label: { fontFamily: fonts.bodySemi, fontSize: fs(14.5), color: colors.inkSoft },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: space(2) },
});
