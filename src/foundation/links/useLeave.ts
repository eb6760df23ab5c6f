import { useIsFocused } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { goBack } from './goBack';

/** Returns a function that closes this screen. While another screen, such as a call, covers it, closing is delayed. */
export function useLeave(): () => void {
  const isFocused = useIsFocused();
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    if (isOver && isFocused) goBack();
  }, [isOver, isFocused]);
  return useCallback(() => setOver(true), []);
}
