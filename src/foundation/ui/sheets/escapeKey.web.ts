import { useEffect, useRef } from 'react';
import { isWindowOpen } from './browserBack';

/** The last one hears the key; the others wait for the next press. */
const listeners: (() => void)[] = [];

// Windows listen for the key's release; hearing it before them finds them still open.
const pressed = ({ key, isComposing }: KeyboardEvent) => {
  if (key === 'Escape' && !isComposing && !isWindowOpen()) listeners.at(-1)?.();
};

/** While `active`, Escape calls `act`, unless something that opened later takes the key. `isLast`: unless anything does. */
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
    document.addEventListener('keyup', pressed, true);
    return () => void listeners.splice(listeners.indexOf(listener), 1);
  }, [active, isLast]);
}
