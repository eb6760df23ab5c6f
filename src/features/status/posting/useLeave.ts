import { useIsFocused } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';
import { goBack } from '@/foundation/links/goBack';

/** Closes the screen when something has ended. While another one, such as a call's, lies above it, it waits for that to go. */
export function useLeave(): () => void {
  const isFocused = useIsFocused();
  const [isOver, setOver] = useState(false);
  useEffect(() => {
    if (isOver && isFocused) goBack();
  }, [isOver, isFocused]);
  return useCallback(() => setOver(true), []);
}
