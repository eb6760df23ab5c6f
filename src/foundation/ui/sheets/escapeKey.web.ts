import { useEffect, useRef } from 'react';
import { isWindowOpen } from './browserBack';

/** Only the last listener gets the key. The others wait for the next press. */
const listeners: (() => void)[] = [];

// Windows close when the key is released. This handler runs before theirs, while they still count as open.
const onKeyUp = ({ key, isComposing }: KeyboardEvent) => {
  if (key === 'Escape' && !isComposing && !isWindowOpen()) listeners.at(-1)?.();
};

/**
 * While `active`, Escape calls `act`, unless something that opened later takes the key. `isLast`: all others go
 * first.
 */
export function useEscape(active: boolean, act: () => void, { isLast = false } = {}): void {
  const latest = useRef(act);
  useEffect(() => {
    latest.current = act;
  });
  useEffect(() => {
    if (!active) return;
    const listener = () => latest.current();
    if (isLast) listeners.unshift(listener);
    else listeners.push(listener);
    document.addEventListener('keyup', onKeyUp, true);
    return () => void listeners.splice(listeners.indexOf(listener), 1);
  }, [active, isLast]);
}
