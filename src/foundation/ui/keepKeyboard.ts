import type { ViewProps } from 'react-native';

/**
 * Props for buttons that are tapped while the user types: the text field keeps its cursor, and the keyboard stays
 * open. The phone does this by itself.
 */
export const keepKeyboard: ViewProps = {};
