import { digitsOf } from '@/foundation/text/digits';
import { formatNumber } from '@/foundation/text/money';
import { Field } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { isolateNumber } from '@/i18n/isolateNumber';
import { isWithin, type Range } from './rules';

interface DigitsFieldProps {
  label: string;
  /** Digits only. An empty string means 0. */
  value: string;
  onChange: (digits: string) => void;
  /** The valid values. Any other value shows an error at once. */
  range: Range;
  /**
   * Maximum number of digits. It must exceed what a changing range needs, or a typed 5000 would silently become 500.
   */
  maxDigits?: number;
  placeholder?: string;
}

/** Field for a whole number. Drops all other characters that are typed or pasted. */
export function DigitsField({ label, value, onChange, range, maxDigits, placeholder }: DigitsFieldProps) {
  const { lang } = useI18n();
  const most = maxDigits ?? String(range[1]).length;
  const isWrong = !isWithin(value, range) && !(placeholder && !value);
  return (
    <Field
      label={label}
      value={value}
      onChangeText={(text) => onChange(digitsOf(text).slice(0, most))}
      placeholder={placeholder}
      keyboardType="number-pad"
      error={isWrong ? isolateNumber(range.map((end) => formatNumber(end, lang)).join(' – ')) : null}
    />
  );
}
