/**
 * Lets a function answer at once and finish its work afterwards. The database calls functions in batches, and sends the
 * next batch only when the last one is answered: a slow payment would hold up everybody's notifications.
 */
interface Runtime {
  EdgeRuntime?: { waitUntil(work: Promise<unknown>): void };
}

export function afterAnswer(work: Promise<unknown>): void {
  const done = work.catch((error) => console.error(error));
  // Both the hosted runtime and the embedded backend have it. Others run until all work is done anyway.
  (globalThis as unknown as Runtime).EdgeRuntime?.waitUntil(done);
}
