/** The native image cache finds a picture by its storage path, even if its URL has changed. */
export const foundByPath = true;
