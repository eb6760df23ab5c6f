import type { TextInputProps } from 'react-native';

/** Marks the button that finishes a form. */
export const mainButton = {};

/** Props of a text field. On the phone, the keyboard's own key only closes the keyboard. */
export const pressesMainButton: TextInputProps = {};
