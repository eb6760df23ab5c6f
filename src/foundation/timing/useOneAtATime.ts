import { useRef, useState } from 'react';

/**
 * Runs one action of the screen at a time: whatever is started meanwhile does nothing. The keyboard's submit key can come
 * twice before the screen is drawn again, so the state alone would not do.
 */
export function useOneAtATime() {
  const running = useRef(false);
  const [busy, setBusy] = useState(false);
  const run = async (action: () => Promise<void>) => {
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
