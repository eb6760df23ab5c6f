/** On a phone the keyboard would cover the messages that one came to read. */
export function useFieldFocus(_isFocused: boolean, _focus: () => void): void {}
