import { logFailure } from '@/foundation/errors';
import { preloadViews } from '@/foundation/ui/lazyViews';
import { scripts } from '@/platform/scripts';

const START_AFTER_MS = 1000;
const PAUSE_MS = 100;

/**
 * Preloads the code of the chat screen, and then of what opens in it, while the chat list is shown. The first chat then
 * opens as fast as the others. Returns a function that stops it.
 */
export function preloadChat(): () => void {
  let isStopped = false;
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
  (async () => {
    await pause(START_AFTER_MS);
    await scripts.ready();
    const { warmUp } = await import('./ui');
    while (!isStopped && warmUp.length) {
      warmUp.shift()!();
      await pause(PAUSE_MS);
    }
    if (!isStopped) preloadViews();
  })().catch((error) => logFailure('Loading the chat screen ahead', error));
  return () => {
    isStopped = true;
  };
}
