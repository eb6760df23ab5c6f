/** Tells when the account's keys are in memory: without them its packs can't be seen. */
import { createListeners } from '@/foundation/stores/listeners';
import { myRing } from '@/keys/ringStore';

const PATIENCE_MS = 5000;

const listeners = createListeners<[]>();

export const onKeysReady = listeners.add;
export const tellKeysReady = (): void => listeners.emit();

/** A page that is loaded again shows its first screen before it has them. Ends in any case. */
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
