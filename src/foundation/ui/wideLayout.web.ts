import { useWindowDimensions } from 'react-native';

/** Room for the list of chats and a conversation beside it. */
export const DESKTOP_MIN_WIDTH = 900;

/** Whether the browser's window has room for the layout for wide screens. */
export const useDesktop = (): boolean => useWindowDimensions().width >= DESKTOP_MIN_WIDTH;

export const useWideDiscover = useDesktop;
