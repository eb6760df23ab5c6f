/** The phone's screen reader reads a window from its first text on. */
export const nameWindow = undefined;
