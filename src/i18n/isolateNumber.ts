const NUMBER = /^(?=.*\d)(?!\d+$)(?:[\d\s+*#()-]+|[+−]?[\d\s.,]+ FCFA|\d+ (?:s|min|h(?: \d\d)?))$/;

/**
 * Keeps a phone number, a dial code, an amount of money or a duration in order within right-to-left text, where its
 * groups would appear reversed. Other texts stay unchanged, so a name that may be a number can be passed. Only for
 * display: the two marks must not get into text that is stored, shared or copied.
 */
export const isolateNumber = (text: string): string => (NUMBER.test(text) ? `\u2066${text}\u2069` : text);
