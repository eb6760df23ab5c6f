import { logFailure, withTimeout } from '@/foundation/errors';

/** How long an event that can't be decrypted yet delays the events after it. */
const LIMIT_MS = 8000;

/**
 * Takes events that must be opened first, each as it comes, and applies them strictly in the order in which they came: a
 * message that was deleted at once must not come back because its text took longer to open. What failed or took too long is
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
