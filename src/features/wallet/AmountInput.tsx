import { StyleSheet, Text, TextInput, View } from 'react-native';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface AmountInputProps {
  /** Digits only; empty is 0. */
  value: string;
  onChange: (digits: string) => void;
  /** How many digits it holds. */
  digits?: number;
  autoFocus?: boolean;
  /** What it is the amount of, for the screen reader. */
  label?: string;
}

/** Where somebody types how much. */
export function AmountInput({ value, onChange, digits = 7, autoFocus, label }: AmountInputProps) {
  const { t } = useI18n();
  return (
    <View {...{ dir: 'ltr' }} style={[styles.row, leftToRight]}>
      <TextInput
        aria-label={label ?? t.amount}
        value={value}
        onChangeText={(text) => onChange(text.replace(/\D/g, '').replace(/^0+/, '').slice(0, digits))}
        placeholder="0"
        placeholderTextColor={colors.muted}
        selectionColor={colors.primary}
        keyboardType="number-pad"
        autoFocus={autoFocus}
        // As wide as what is typed, so that the currency stands beside it.
        style={[styles.input, { width: fs(24) * Math.max(1, value.length) + fs(14) }]}
      />
      <Text style={styles.currency}>FCFA</Text>
    </View>
  );
}

/** A number and its currency run that way in every language. */
const leftToRight = { direction: 'ltr' } as const;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', justifyContent: 'center', gap: space(2) },
  input: {
    maxWidth: '75%',
    padding: 0,
    textAlign: 'center',
    fontFamily: fonts.display,
    fontSize: fs(40),
    color: colors.ink,
    outlineWidth: 0,
  },
  currency: { fontFamily: fonts.bodyBold, fontSize: fs(17), color: colors.muted },
});
