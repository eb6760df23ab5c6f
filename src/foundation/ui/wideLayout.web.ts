import { useWindowDimensions } from 'react-native';

/** Room for the sections of the app, the list of chats and a conversation beside each other. */
export const DESKTOP_MIN_WIDTH = 1000;

/** Whether the browser's window has room for the layout for wide screens. */
export const useDesktop = (): boolean => useWindowDimensions().width >= DESKTOP_MIN_WIDTH;

export const useWideDiscover = useDesktop;

/** The same for whoever handles an event, with a mouse at hand. */
export const hasMouseAndRoom = (): boolean =>
  innerWidth >= DESKTOP_MIN_WIDTH && matchMedia('(hover: hover) and (pointer: fine)').matches;
