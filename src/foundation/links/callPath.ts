/** Whether the path is a call, which users can answer without unlocking the app. The list of calls is not one. */
export const isCallPath = (path: string): boolean => /^\/call\/[^/]+$/.test(path);

/** Whether closing the screen would end a call. Calls behind a link count too, though they need the unlocked app. */
export const mayHoldCall = (path: string): boolean => isCallPath(path) || /^\/l\/[^/]+$/.test(path);
