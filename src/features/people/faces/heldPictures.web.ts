/** The browser finds a picture only by its full address. */
export const foundByPath = false;
