/** Does nothing on phones, where the keyboard would cover the messages. */
export function useFieldFocus(_isFocused: boolean, _focus: () => void): void {}
