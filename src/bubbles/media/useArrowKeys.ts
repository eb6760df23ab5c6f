/** Does nothing: only browsers have arrow keys to handle. */
export function useArrowKeys(_active: boolean, _onPress: (key: 'left' | 'right') => void): void {}
