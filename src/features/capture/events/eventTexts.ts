/** A date in words; an unknown language gets the device's own. */
export function dateWords(at: number, lang: string, format: Intl.DateTimeFormatOptions): string {
  const date = new Date(at);
  try {
    return date.toLocaleString(lang, format);
  } catch {
    return date.toLocaleString(undefined, format);
  }
}
