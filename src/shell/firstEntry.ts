/** Only browsers have a history of their own. */
export function useCompleteFirstEntry(_isShown: boolean): void {}
