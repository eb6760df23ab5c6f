import { toMs } from '@/i18n/times';

/** Formats a date in the given language. Devices that can't do so show the stored form. */
export function dateIn(time: string, lang: string, parts: Intl.DateTimeFormatOptions): string {
  try {
    return new Intl.DateTimeFormat(lang, parts).format(toMs(time));
  } catch {
    return time.slice(0, parts.day ? 10 : 7);
  }
}
