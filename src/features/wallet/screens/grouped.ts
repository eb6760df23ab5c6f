/** A fixed amount to choose, written as on the notes and in the shops of Cameroon whatever the language. */
export const grouped = (amount: number): string => String(amount).replace(/\B(?=(\d{3})+$)/g, '\u00a0');
