/** The zeros of other digits that keyboards type: fullwidth, Devanagari, Persian and Arabic. */
const ZEROS = [0xff10, 0x0966, 0x06f0, 0x0660];

/** Replaces the digits of other scripts by 0 to 9. */
export const latinDigits = (text: string): string =>
  text.replace(/[٠-٩۰-۹०-९０-９]/g, (digit) => {
    const code = digit.charCodeAt(0);
    return String(code - ZEROS.find((zero) => code >= zero)!);
  });

/** Only the digits of a typed text, as 0 to 9. */
export const digitsOf = (text: string): string => latinDigits(text).replace(/\D/g, '');
