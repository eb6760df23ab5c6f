/** Calls can be answered while the app is locked or waits for the PIN. The list of calls is no call. */
export const isCallPath = (path: string): boolean => /^\/call\/[^/]+$/.test(path);
