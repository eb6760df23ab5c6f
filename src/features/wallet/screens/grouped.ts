/** Formats a preset amount with the digit grouping usual in Cameroon, in every language. */
export const grouped = (amount: number): string => String(amount).replace(/\B(?=(\d{3})+$)/g, '\u00a0');
