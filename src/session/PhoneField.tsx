import { useRef, useState } from 'react';
import type { TextInput } from 'react-native';
import { latinDigits } from '@/foundation/text/digits';
import { Field } from '@/foundation/ui/kit';
import { useI18n } from '@/i18n/engine';
import { CountryButton } from './CountryButton';
import { CountryPicker } from './CountryPicker';
import type { Country } from './countries';
import { examplePlaceholder, formatAsYouType, isForeign, readTyped } from './phoneNumbers';

interface PhoneFieldProps {
  country: Country;
  onCountry: (country: Country) => void;
  /**
   * Only the digits. The field formats them as usual in the country. `isForeign` if this change brought a "+" and
   * another country's code.
   */
  digits: string;
  onDigits: (digits: string, isForeign: boolean) => void;
  error?: string | null;
  /** Called by the keyboard's submit key. */
  onSubmit: () => void;
}

/** Input for a phone number, with a button to choose the country. */
export function PhoneField({ country, onCountry, digits, onDigits, error, onSubmit }: PhoneFieldProps) {
  const { t } = useI18n();
  const input = useRef<TextInput>(null);
  const [choosing, setChoosing] = useState(false);
  // While the user edits a digit in the middle, the number is not formatted again: that would move the cursor to the
  // end.
  const [corrected, setCorrected] = useState<string | null>(null);
  const shown = corrected ?? formatAsYouType(digits, country);

  const change = (typed: string) => {
    const text = latinDigits(typed);
    const next = readTyped(text, shown, country);
    const isAtEnd = text.startsWith(shown) || shown.startsWith(text);
    const isOneKey = Math.abs(text.length - shown.length) <= 1;
    setCorrected(isOneKey && !isAtEnd && text.replace(/[ ()-]/g, '') === next ? text : null);
    onDigits(next, isForeign(text, country));
  };

  const close = () => {
    setChoosing(false);
    // The closing list returns the focus to the country button, but the user types the number next.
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
      />
      <CountryPicker visible={choosing} onClose={close} onPick={onCountry} />
    </>
  );
}
