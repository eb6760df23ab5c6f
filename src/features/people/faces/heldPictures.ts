/** The image layer finds a picture that it once loaded by its storage path, whatever the address says now. */
export const foundByPath = true;
