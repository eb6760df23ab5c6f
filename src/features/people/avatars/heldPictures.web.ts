/** Browsers cache a picture only by its full URL. */
export const foundByPath = false;
