import { useRef, useState } from 'react';

/**
 * Runs one action of the screen at a time and ignores others meanwhile. The state alone would not do, because the
 * keyboard's submit key can fire twice before the next render.
 */
export function useOneAtATime() {
  const running = useRef(false);
  const [busy, setBusy] = useState(false);
  const run = async (action: () => Promise<unknown>) => {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await action();
    } finally {
      running.current = false;
      setBusy(false);
    }
  };
  return { busy, run };
}
