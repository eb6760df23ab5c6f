import { useWindowDimensions } from 'react-native';

/** The window width from which browsers use the wide layout. */
export const DESKTOP_MIN_WIDTH = 1000;

/** Whether the wide layout is on: never on a phone. Components that call this still rerender when the width changes. */
export function useDesktop(): boolean {
  useWindowDimensions();
  return false;
}

export const useWideDiscover = useDesktop;

export const hasMouseAndRoom = (): boolean => false;
