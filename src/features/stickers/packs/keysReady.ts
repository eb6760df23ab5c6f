/** Emits when the account's encryption keys are in memory. Without them, its packs can't be shown. */
import { createListeners } from '@/foundation/stores/listeners';
import { myRing } from '@/keys/ringStore';

const PATIENCE_MS = 5000;

const listeners = createListeners<[]>();

export const onKeysReady = listeners.add;
export const emitKeysReady = (): void => listeners.emit();

/**
 * Resolves when the keys are ready, or after a timeout. When a page reloads, its first screen opens before they are.
 */
export const waitForKeys = (): Promise<void> =>
  new Promise((resolve) => {
    if (myRing()) return resolve();
    const done = () => {
      clearTimeout(timer);
      stop();
      resolve();
    };
    const timer = setTimeout(done, PATIENCE_MS);
    const stop = onKeysReady(done);
  });
