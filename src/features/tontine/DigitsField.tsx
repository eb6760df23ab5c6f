import { Field } from '@/foundation/ui/kit';

interface DigitsFieldProps {
  label: string;
  /** Digits only; empty is 0. */
  value: string;
  onChange: (digits: string) => void;
  /** How many digits it holds. */
  most: number;
  placeholder?: string;
  isWrong?: boolean;
}

/** A whole number: whatever else is typed or pasted is left out. */
export const DigitsField = ({ label, value, onChange, most, placeholder, isWrong }: DigitsFieldProps) => (
  <Field
    label={label}
    value={value}
    onChangeText={(text) => onChange(text.replace(/\D/g, '').slice(0, most))}
    placeholder={placeholder}
    keyboardType="number-pad"
    // The label says what may stand here.
    error={isWrong ? ' ' : null}
  />
);
