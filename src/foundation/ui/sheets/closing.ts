/** Shorter than the delay before a chosen entry acts, so that this window is gone when the next one opens. */
export const CLOSING_MS = 160;
