import { useEffect, useState } from 'react';

/** The longest wait that a timer can hold; a longer one would end at once. */
export const LONGEST_WAIT_MS = 2 ** 31 - 1;

export type Later = (action: () => void, ms: number) => void;

/** Runs an action once after a while. Nothing runs after the screen has closed. */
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
