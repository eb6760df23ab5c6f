/*
 * Cancelling the mouse press stops the browser from moving the focus.
 */
import type { ViewProps } from 'react-native';

export const keepKeyboard = { onMouseDown: (event: Event) => event.preventDefault() } as ViewProps;
