import { useRef, useState } from 'react';
import { StyleSheet, type TextInput } from 'react-native';
import { Field } from '@/foundation/ui/kit';
import { fonts } from '@/foundation/ui/theme';
import { useI18n } from '@/i18n/engine';
import { CountryButton } from './CountryButton';
import { CountryPicker } from './CountryPicker';
import type { Country } from './countries';
import { examplePlaceholder, formatAsYouType, readTyped } from './phoneNumbers';

interface PhoneFieldProps {
  country: Country;
  onCountry: (country: Country) => void;
  /** The bare digits; the field shows them as the country writes them. */
  digits: string;
  onDigits: (digits: string) => void;
  error?: string | null;
  /** The keyboard's submit key. */
  onSubmit: () => void;
}

/** Where a phone number is typed: its country, opened as a list by a tap, and its digits. */
export function PhoneField({ country, onCountry, digits, onDigits, error, onSubmit }: PhoneFieldProps) {
  const { t } = useI18n();
  const input = useRef<TextInput>(null);
  const [choosing, setChoosing] = useState(false);
  // Grouping anew while somebody corrects a digit in the middle would throw the cursor to the end.
  const [corrected, setCorrected] = useState<string | null>(null);
  const shown = corrected ?? formatAsYouType(digits, country);

  const change = (text: string) => {
    const next = readTyped(text, shown, country);
    const isAtEnd = text.startsWith(shown) || shown.startsWith(text);
    const isOneKey = Math.abs(text.length - shown.length) <= 1;
    setCorrected(isOneKey && !isAtEnd && text.replace(/[ ()-]/g, '') === next ? text : null);
    onDigits(next);
  };

  const close = () => {
    setChoosing(false);
    // The list gives the focus back to the button that opened it, but the number is what comes next.
    requestAnimationFrame(() => input.current?.focus());
  };

  return (
    <>
      <Field
        ref={input}
        label={t.phoneLabel}
        prefix={<CountryButton country={country} onPress={() => setChoosing(true)} />}
        error={error}
        value={shown}
        onChangeText={change}
        onBlur={() => setCorrected(null)}
        placeholder={examplePlaceholder(country)}
        keyboardType="phone-pad"
        autoComplete="tel"
        autoFocus
        blurOnSubmit={false}
        onSubmitEditing={onSubmit}
        // The example must not look like a number that is there already.
        style={!digits && styles.example}
      />
      <CountryPicker visible={choosing} onClose={close} onPick={onCountry} />
    </>
  );
}

const styles = StyleSheet.create({
  example: { fontFamily: fonts.body },
});
