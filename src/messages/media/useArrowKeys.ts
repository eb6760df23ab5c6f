/** Only browsers have them. */
export function useArrowKeys(_active: boolean, _onPress: (key: 'left' | 'right') => void): void {}
