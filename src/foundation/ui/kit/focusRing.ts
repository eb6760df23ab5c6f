// The phone marks the focused control by itself.

/** For coloured backgrounds, on which the browser's usual ring can't be seen. */
export const lightRing = {};
