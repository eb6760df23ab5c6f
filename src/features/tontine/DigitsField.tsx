import { figure } from '@/foundation/text/money';
import { Field } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { inOrder } from '@/i18n/inOrder';
import { isWithin, type Range } from './rules';

interface DigitsFieldProps {
  label: string;
  /** Digits only; empty is 0. */
  value: string;
  onChange: (digits: string) => void;
  /** What it may be; this is said as soon as it is something else. */
  range: Range;
  /** How many digits can be typed: more than the range needs where it moves, or 5000 would silently become 500. */
  digits?: number;
  placeholder?: string;
}

/** A whole number: whatever else is typed or pasted is left out. */
export function DigitsField({ label, value, onChange, range, digits, placeholder }: DigitsFieldProps) {
  const { lang } = useI18n();
  const most = digits ?? String(range[1]).length;
  const isWrong = !isWithin(value, range) && !(placeholder && !value);
  return (
    <Field
      label={label}
      value={value}
      onChangeText={(text) => onChange(text.replace(/\D/g, '').slice(0, most))}
      placeholder={placeholder}
      keyboardType="number-pad"
      error={isWrong ? inOrder(range.map((end) => figure(end, lang)).join(' – ')) : null}
    />
  );
}
