/** Percentages and file sizes with the signs of the user's language: "1,5 %", "500 Mo". */
import { formatNumber } from './money';

type SizeUnit = 'B' | 'KB' | 'MB' | 'GB';

/** The units of languages that don't use the English ones. */
const UNITS: Partial<Record<string, Record<SizeUnit, string>>> = {
  ar: { B: 'بايت', KB: 'كيلوبايت', MB: 'ميغابايت', GB: 'غيغابايت' },
  fr: { B: 'o', KB: 'Ko', MB: 'Mo', GB: 'Go' },
  ru: { B: 'Б', KB: 'КБ', MB: 'МБ', GB: 'ГБ' },
  uk: { B: 'Б', KB: 'КБ', MB: 'МБ', GB: 'ГБ' },
};

/** `amount` is a number that is already formatted. */
export function inUnit(amount: string, unit: SizeUnit, lang: string): string {
  // Swahili names the unit first.
  return lang === 'sw' ? `${unit} ${amount}` : `${amount} ${UNITS[lang]?.[unit] ?? unit}`;
}

export function percent(value: number, lang: string): string {
  try {
    return new Intl.NumberFormat(lang, { style: 'percent', maximumFractionDigits: 2 }).format(value / 100);
  } catch {
    return `${formatNumber(value, lang, 2)}%`;
  }
}
