/** Phone numbers as people type them, as they are stored (E.164) and as they are shown. */
import { CAMEROON, type Country } from './countries';

export { type Country, defaultCountry } from './countries';

/** Loads with the first number, so that the app's start need not wait for it. */
const rules = () => require('./numberRules') as typeof import('./numberRules');
/** For a quiet moment before a screen that needs them. */
export const loadNumberRules = (): void => void rules();

/** The field holds no more, whatever is pasted. */
const MOST_DIGITS = 15;

export const formatAsYouType = (digits: string, { code }: Country): string =>
  new (rules().AsYouType)(code).input(digits);

export const isValidLocal = (digits: string, { code }: Country): boolean => rules().isValidPhoneNumber(digits, code);

export const toE164 = (digits: string, { code, dial }: Country): string =>
  rules().parsePhoneNumberFromString(digits, code)?.number ?? `+${dial}${digits}`;

/**
 * Reads the numbers that the owner of `own` keeps: those without a country's code are of that person's country. The
 * returned function gives the E.164 form, or null when it can't be a number.
 */
export function numberReader(own: string): (text: string) => string | null {
  const { parsePhoneNumberFromString: parse } = rules();
  const country = parse(own)?.country ?? CAMEROON.code;
  return (text) => {
    const number = parse(text, country);
    return number?.isValid() ? number.number : null;
  };
}

/** The country's example mobile number, as people there write it. */
export const examplePlaceholder = ({ code }: Country): string =>
  rules().getExampleNumber(code, rules().mobileExamples)?.formatNational() ?? '';

/** The digits that a changed text of the number field stands for. `before` is what the field showed. */
export function readTyped(text: string, before: string, { dial }: Country): string {
  let digits = text.replace(/\D/g, '');
  if (text.trim().startsWith('+') && digits.startsWith(dial)) digits = digits.slice(dial.length);
  // Who deletes a bracket at the end means the digit before it; the formatting would only bring the bracket back.
  if (text.length < before.length && before.startsWith(text) && digits === before.replace(/\D/g, '')) {
    digits = digits.slice(0, -1);
  }
  return digits.slice(0, MOST_DIGITS);
}

/** A stored number as every screen shows it. Old ones without "+" are Cameroonian. */
export function formatPhone(stored: string | null | undefined): string {
  if (!stored) return '';
  const digits = stored.replace(/\D/g, '');
  const isComplete = digits.length === 12 && digits.startsWith(CAMEROON.dial);
  const number = stored.startsWith('+') ? stored : `+${isComplete ? '' : CAMEROON.dial}${digits}`;
  return rules().parsePhoneNumberFromString(number)?.formatInternational() ?? number;
}

/** For a number inside a sentence: it stays on one line, and in its order where the language runs from right to left. */
export const unbroken = (shown: string): string => `\u2066${shown.replace(/ /g, '\u00a0')}\u2069`;
