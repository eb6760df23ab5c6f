/** The phone's screen reader reads a window from its first text on, so it needs no name. */
export const nameWindow = undefined;
