import { useEffect, useRef } from 'react';

/** Calls `onEnd` after `ms` of running time, pauses excluded. A new `round` restarts the countdown. */
export function useCountdown(round: string, ms: number, isRunning: boolean, onEnd: () => void): void {
  const shown = useRef({ round, ms: 0 });
  const latest = useRef(onEnd);
  latest.current = onEnd;
  useEffect(() => {
    if (shown.current.round !== round) shown.current = { round, ms: 0 };
    if (!isRunning) return;
    const since = performance.now();
    const own = shown.current;
    const timer = setTimeout(() => latest.current(), ms - own.ms);
    return () => {
      clearTimeout(timer);
      own.ms += performance.now() - since;
    };
  }, [round, ms, isRunning]);
}
