/** Other digits that keyboards type, each from 0 to 9: Arabic, Persian, Devanagari and fullwidth. */
export const OTHER_DIGITS = '٠١٢٣٤٥٦٧٨٩۰۱۲۳۴۵۶۷۸۹०१२३४५६७८९０１２３４５６７８９';

/** Replaces the digits of other scripts by 0 to 9. */
export const latinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹०-९０-９]/g, (digit) => String(OTHER_DIGITS.indexOf(digit) % 10));

/** Only the digits of a typed text, as 0 to 9. */
export const digitsOf = (text: string): string => latinDigits(text).replace(/\D/g, '');
