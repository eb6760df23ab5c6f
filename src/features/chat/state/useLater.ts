import { useEffect, useState } from 'react';

/** The longest delay that a timer supports. A longer one would fire at once. */
export const LONGEST_WAIT_MS = 2 ** 31 - 1;

export type Later = (action: () => void, ms: number) => void;

/** Returns a function that runs an action once after a delay. Closing the screen cancels all pending actions. */
export function useLater(): Later {
  const [{ later, stop }] = useState(createTimers);
  useEffect(() => stop, [stop]);
  return later;
}

function createTimers() {
  const timers = new Set<ReturnType<typeof setTimeout>>();
  const later: Later = (action, ms) => {
    const timer = setTimeout(() => {
      timers.delete(timer);
      action();
    }, ms);
    timers.add(timer);
  };
  const stop = () => {
    for (const timer of timers) clearTimeout(timer);
    timers.clear();
  };
  return { later, stop };
}
