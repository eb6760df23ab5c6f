import { StyleSheet, Text, TextInput, View } from 'react-native';
import { digitsOf } from '@/foundation/text/digits';
import { typedAmount } from '@/foundation/text/money';
import { pressesMainButton } from '@/foundation/ui/mainButton';
import { colors, fonts, fs, space } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';

interface AmountInputProps {
  /** Digits only. An empty string means 0. */
  value: string;
  onChange: (digits: string) => void;
  /** Maximum number of digits. */
  maxDigits?: number;
  autoFocus?: boolean;
  /** Screen reader label: what the amount is for. */
  label?: string;
}

/** Text field for an amount in FCFA. */
export function AmountInput({ value, onChange, maxDigits = 7, autoFocus, label }: AmountInputProps) {
  const { t, lang } = useI18n();
  const shown = typedAmount(value, lang);
  return (
    <View {...{ dir: 'ltr' }} style={[styles.row, leftToRight]}>
      <TextInput
        aria-label={label ?? t.amount}
        value={shown}
        onChangeText={(text) => onChange(digitsOf(text).replace(/^0+/, '').slice(0, maxDigits))}
        placeholder="0"
        placeholderTextColor={colors.example}
        selectionColor={colors.primary}
        keyboardType="number-pad"
        {...pressesMainButton}
        autoFocus={autoFocus}
        // The width below fits only this size, which is large enough for everybody.
        allowFontScaling={false}
        // The field grows with its text, so that the currency follows the last digit.
        style={[styles.input, { width: fs(24) * Math.max(1, shown.length) + fs(14) }]}
      />
      <Text style={styles.currency}>FCFA</Text>
    </View>
  );
}

/** Amounts and their currency read left to right in every language. */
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
