import { figure } from '@/foundation/text/money';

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
  mb >= MB_PER_GB ? `${figure(mb / MB_PER_GB, lang, 2)} GB` : `${figure(mb, lang)} MB`;

/** `day` is a date such as 2026-01-31, whatever the time zone of the phone. */
export function dayText(day: string, lang: string): string {
  try {
    return new Intl.DateTimeFormat(lang, { day: 'numeric', month: 'short' }).format(new Date(`${day}T12:00:00`));
  } catch {
    return day.slice(5);
  }
}

/** What a chart can draw of a value that came from outside. */
export const drawable = (value: unknown): number => Math.max(0, Number(value) || 0);
