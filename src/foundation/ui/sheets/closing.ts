/** Shorter than the wait before a chosen entry acts: the window is gone when the next one comes. */
export const CLOSING_MS = 160;
