/** Formats a date. Falls back to the device's language if the system doesn't support `lang`. */
export function dateWords(at: number, lang: string, format: Intl.DateTimeFormatOptions): string {
  const date = new Date(at);
  try {
    return date.toLocaleString(lang, format);
  } catch {
    return date.toLocaleString(undefined, format);
  }
}
