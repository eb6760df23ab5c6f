import { StyleSheet } from 'react-native';
import { Field } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { cleanCode } from './rules';

interface CodeFieldProps {
  value: string;
  onChange: (code: string) => void;
  /** Maximum number of characters. */
  most: number;
  onSubmit: () => void;
}

export function CodeField({ value, onChange, most, onSubmit }: CodeFieldProps) {
  const { t } = useI18n();
  return (
    <Field
      label={t.tnCodeLabel}
      value={value}
      onChangeText={(text) => onChange(cleanCode(text, most))}
      onSubmitEditing={onSubmit}
      placeholder={'X'.repeat(most)}
      autoCapitalize="characters"
      autoCorrect={false}
      autoFocus={!value}
      style={styles.code}
    />
  );
}

const styles = StyleSheet.create({ code: { letterSpacing: 4 } });
