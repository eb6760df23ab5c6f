import { logFailure } from '@/foundation/errors';
import { loadViewsAhead } from '@/foundation/ui/lazyViews';
import { scripts } from '@/platform/scripts';

const START_AFTER_MS = 1000;
const PAUSE_MS = 100;

/** Loads the chat screen, then what opens in it, while the list stands, so that the first chat opens as fast as the others. Returns the way to stop. */
export function loadChatAhead(): () => void {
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
    if (!isStopped) loadViewsAhead();
  })().catch((error) => logFailure('Loading the chat screen ahead', error));
  return () => {
    isStopped = true;
  };
}
