import { toMs } from '@/i18n/times';

/** A date in the words of the language; as it is stored where the phone does not know how. */
export function dateIn(time: string, lang: string, parts: Intl.DateTimeFormatOptions): string {
  try {
    return new Intl.DateTimeFormat(lang, parts).format(toMs(time));
  } catch {
    return time.slice(0, parts.day ? 10 : 7);
  }
}
