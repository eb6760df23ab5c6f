const NUMBER = /^(?=.*\d)(?!\d+$)(?:[\d\s+*#()-]+|[+−]?[\d\s.,]+ FCFA)$/;

/**
 * A phone number, a dial code or an amount of money that keeps its order where the line runs from right to left; without
 * this its groups stand in reverse. Every other text stays as it is, so a name that may be a number can be passed. Only
 * for what is drawn on a screen: the two marks must not get into what is stored, shared or copied.
 */
export const inOrder = (text: string): string => (NUMBER.test(text) ? `\u2066${text}\u2069` : text);
