import { useWindowDimensions } from 'react-native';

/** Has room for the app's sections, the chat list and a conversation side by side. */
export const DESKTOP_MIN_WIDTH = 1000;

/** Whether the browser's window is wide enough for the wide layout. */
export const useDesktop = (): boolean => useWindowDimensions().width >= DESKTOP_MIN_WIDTH;

/** The discover tab stays one column, because its few blocks would leave most of a wide page empty. */
export const useWideDiscover = (): boolean => false;

/** For event handlers: whether the wide layout is on and the user has a mouse. */
export const hasMouseAndRoom = (): boolean =>
  innerWidth >= DESKTOP_MIN_WIDTH && matchMedia('(hover: hover) and (pointer: fine)').matches;
