/** Whether the path is a call, which users can answer without unlocking the app. The list of calls is not one. */
export const isCallPath = (path: string): boolean => /^\/call\/[^/]+$/.test(path);
