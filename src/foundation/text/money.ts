/** Formats numbers as the user's language does, and amounts of money in whole FCFA. */
const formats = new Map<string, Intl.NumberFormat>();

function formatFor(lang: string, decimals: number, minDecimals: number): Intl.NumberFormat {
  const key = lang + decimals + minDecimals;
  let format = formats.get(key);
  if (!format) {
    // Creating a formatter takes far longer than using it.
    format = new Intl.NumberFormat(lang, { minimumFractionDigits: minDecimals, maximumFractionDigits: decimals });
    formats.set(key, format);
  }
  return format;
}

export function formatNumber(value: number, lang: string, decimals = 1, minDecimals = 0): string {
  try {
    return formatFor(lang, decimals, minDecimals).format(value);
  } catch {
    return String(Number(value.toFixed(decimals)));
  }
}

/** A typed amount. Unlike in other numbers, its digits are always those that the field accepts. */
export const typedAmount = (digits: string, lang: string): string =>
  digits && formatNumber(Number(digits), `${lang}-u-nu-latn`, 0);

export const money = (amount: number, lang: string): string => `${formatNumber(amount, lang, 0)} FCFA`;
