/** Only a keyboard in the browser has the key. */
export function useEscape(_active: boolean, _act: () => void, _options?: { isLast: boolean }): void {}
