import { formatNumber } from '@/foundation/text/money';
import { inUnit } from '@/foundation/text/units';

const MB_PER_GB = 1024;

export function dollars(amount: number, lang: string): string {
  try {
    const style = { style: 'currency', currency: 'USD', minimumFractionDigits: 2, maximumFractionDigits: 2 } as const;
    return new Intl.NumberFormat(lang, style).format(amount);
  } catch {
    return `US$ ${amount.toFixed(2)}`;
  }
}

export const size = (mb: number, lang: string): string =>
  mb >= MB_PER_GB
    ? inUnit(formatNumber(mb / MB_PER_GB, lang, 2), 'GB', lang)
    : inUnit(formatNumber(mb, lang), 'MB', lang);

/** `day` is a date such as "2026-01-31", independent of the phone's time zone. */
export function dayText(day: string, lang: string): string {
  try {
    return new Intl.DateTimeFormat(lang, { day: 'numeric', month: 'short' }).format(new Date(`${day}T12:00:00`));
  } catch {
    return day.slice(5);
  }
}

/** Converts a value from the server to a height that the chart can draw. */
export const chartValue = (value: unknown): number => Math.max(0, Number(value) || 0);
