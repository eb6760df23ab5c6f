/** Amounts of money as the app writes them: whole FCFA, grouped as the language does. */
const formats = new Map<string, Intl.NumberFormat>();

function formatFor(lang: string): Intl.NumberFormat {
  let format = formats.get(lang);
  if (!format) {
    // Making one takes far longer than using it.
    format = new Intl.NumberFormat(lang, { maximumFractionDigits: 0 });
    formats.set(lang, format);
  }
  return format;
}

export function money(amount: number, lang: string): string {
  try {
    return `${formatFor(lang).format(amount)} FCFA`;
  } catch {
    return `${Math.round(amount)} FCFA`;
  }
}
