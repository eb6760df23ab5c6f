import { useEffect, useState } from 'react';
import { appState } from '@/platform/appState';

const today = () => new Date().toDateString();

/** Today's date. Rerenders the component at midnight, when "today" becomes "yesterday". */
export function useDay(): string {
  const [day, setDay] = useState(today);
  useEffect(() => {
    const timer = setTimeout(() => setDay(today), new Date(day).setHours(24) - Date.now());
    // Timers don't run while the phone sleeps.
    const stop = appState.onAppPhase(() => setDay(today));
    return () => {
      clearTimeout(timer);
      stop();
    };
  }, [day]);
  return day;
}
