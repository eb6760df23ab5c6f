/** Formats numbers as the user's language does, and amounts of money in whole FCFA. */
const formats = new Map<string, Intl.NumberFormat>();

function formatFor(lang: string, decimals: number): Intl.NumberFormat {
  const key = lang + decimals;
  let format = formats.get(key);
  if (!format) {
    // Creating a formatter takes far longer than using it.
    format = new Intl.NumberFormat(lang, { maximumFractionDigits: decimals });
    formats.set(key, format);
  }
  return format;
}

export function formatNumber(value: number, lang: string, decimals = 1): string {
  try {
    return formatFor(lang, decimals).format(value);
  } catch {
    return String(Number(value.toFixed(decimals)));
  }
}

export const money = (amount: number, lang: string): string => `${formatNumber(amount, lang, 0)} FCFA`;
