/** Limits of one payment in whole FCFA. */
export const LEAST_PAYMENT = 50;
export const MOST_PAYMENT = 1_000_000;
