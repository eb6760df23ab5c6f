import type { ViewProps } from 'react-native';

/** Given to what is tapped while somebody writes: the field keeps its cursor and the keyboard. The phone does so by itself. */
export const keepKeyboard: ViewProps = {};
