/** Only browsers have an Escape key. */
export function useEscape(_active: boolean, _act: () => void, _options?: { isLast: boolean }): void {}
