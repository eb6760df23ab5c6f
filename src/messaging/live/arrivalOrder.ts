import { logFailure, withTimeout } from '@/foundation/errors';

/** How long an event that can't be decrypted yet delays the events after it. */
const LIMIT_MS = 8000;

/**
 * Decrypts events in parallel, but applies them in the order in which they arrived. Otherwise a message that was
 * deleted at once could come back, because its text took longer to decrypt. Events that fail or take too long are
 * applied as null.
 */
export function createArrivalOrder() {
  let last: Promise<void> = Promise.resolve();
  return <T>(opening: Promise<T>, apply: (opened: T | null) => void): void => {
    const opened = withTimeout(opening, LIMIT_MS).catch(() => null);
    last = last
      .then(async () => apply(await opened))
      .catch((error) => logFailure('Applying an event of the live feed', error));
  };
}
