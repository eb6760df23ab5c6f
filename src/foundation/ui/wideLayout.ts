import { useWindowDimensions } from 'react-native';

/** The window width from which the wide layout would apply. */
export const DESKTOP_MIN_WIDTH = 1000;

/** Whether the layout for wide screens is on. It is not, on any width; who asks is drawn again when the width changes. */
export function useDesktop(): boolean {
  useWindowDimensions();
  return false;
}

export const useWideDiscover = useDesktop;

export const hasMouseAndRoom = (): boolean => false;
