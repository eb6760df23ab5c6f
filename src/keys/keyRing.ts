/**
 * Gives the account that signs in its keys: those of this phone, those of a backup, or new ones for a new account. New keys
 * where old ones could still be brought back would leave every earlier message locked.
 */
import { logFailure } from '@/foundation/errors';
import { createHookList } from '@/foundation/stores/hookList';
import { onSignOut } from '@/foundation/stores/signOutSteps';
import { secureItems } from '@/platform/secureItems';
import { forgetOpenedBodies } from './openedBodies';
import { dropPairKeys, forgetPairKeys } from './pairKeys';
import { currentKeys } from './publicKeys';
import { forgetPublished, tryToPublish } from './publishing';
import {
  dropStoredRing,
  endSignIn,
  holdRing,
  isRingOf,
  type KeyRing,
  keepRing,
  myRing,
  newKeyPair,
  readRing,
  watchSignIn,
} from './ringStore';
import { backupExists, dropCodeKey, refreshBackups } from './sealedRings';

export { dismissKeyChange, keyChangedAt, useKeyChangedAt } from './keyChanges';
export {
  canLockChat,
  currentKeys,
  forgetKeyRequests,
  forgetMembers,
  memberKeys,
  type PublishedKey,
} from './publicKeys';
export { type KeyPair, type KeyRing, kidOf, loadKeys, myPublicKey, myRing, StoreReadError } from './ringStore';

const READ_PAUSES = [300, 600];
const RETRY = 30_000;

const skipItem = (userId: string) => `ruzuvavi.e2e.skip.${userId}`;
/** Storage key of the mark that this device is a computer linked to the phone. */
const linkedItem = (userId: string) => `ruzuvavi.e2e.linked.${userId}`;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Every change of the ring: kept first, and only then in the backup of the code. */
async function saveRing(ring: KeyRing): Promise<KeyRing> {
  const whole = await keepRing(ring);
  refreshBackups().catch((error) => logFailure('Renewing the key backup', error));
  return whole;
}

async function readPatiently(userId: string): Promise<KeyRing | null> {
  for (const ms of READ_PAUSES) {
    try {
      return readRing(userId);
    } catch {
      await pause(ms);
    }
  }
  return readRing(userId);
}

/** Whether the account has keys that this phone lacks. Rejects while that can't be told. */
async function hasKeysElsewhere(userId: string): Promise<boolean> {
  if (secureItems.get(skipItem(userId)) !== '1' && (await backupExists('code'))) return true;
  return (await currentKeys([userId])).some((row) => row.user_id === userId && row.kid);
}

interface SetupOptions {
  /** Makes new keys although the old ones could be brought back. */
  skipRestore?: boolean;
}
/** "ok": the keys are in memory. "restore": they must be brought back first. "retry": not now; it is tried again. */
type SetupOutcome = 'ok' | 'retry' | 'restore';

/** Runs with the user id when a later try found out that the keys must be brought back. */
export const onKeysNeedRestore = createHookList<[userId: string]>();

async function findOrMake(userId: string, skipRestore: boolean, isOver: () => boolean): Promise<SetupOutcome> {
  /** What another tab of the browser did in the meantime counts as well. */
  const isThere = async (read: () => KeyRing | null | Promise<KeyRing | null>) => {
    const ring = myRing()?.userId === userId ? myRing() : await read();
    if (!ring || isOver()) return false;
    if (ring !== myRing()) holdRing(ring);
    tryToPublish(ring, true);
    return true;
  };
  if (await isThere(() => readPatiently(userId))) return 'ok';
  const mustRestore = !isOver() && !skipRestore && (await hasKeysElsewhere(userId));
  if (await isThere(() => readRing(userId))) return 'ok';
  if (isOver()) return 'retry';
  if (mustRestore) return 'restore';

  const pair = await newKeyPair();
  if (isOver()) return 'retry';
  await tryToPublish(await saveRing({ userId, current: pair.kid, keys: [pair] }));
  return 'ok';
}

let retry: ReturnType<typeof setTimeout> | undefined;

function tryLater(userId: string, options: SetupOptions): void {
  retry ??= setTimeout(async () => {
    retry = undefined;
    if ((await setupKeys(userId, options)) === 'restore') await onKeysNeedRestore.run(userId);
  }, RETRY);
}

async function setup(userId: string, options: SetupOptions, isOver: () => boolean): Promise<SetupOutcome> {
  try {
    return await findOrMake(userId, options.skipRestore === true, isOver);
  } catch (error) {
    logFailure('Setting up the keys', error);
    if (!isOver()) tryLater(userId, options);
    return 'retry';
  }
}

const running = new Map<string, { skipRestore: boolean; done: Promise<SetupOutcome> }>();

/** Runs at every start of a signed-in account; once at a time for each. */
export function setupKeys(userId: string, options: SetupOptions = {}): Promise<SetupOutcome> {
  const { skipRestore = false } = options;
  const before = running.get(userId);
  if (before && (before.skipRestore || !skipRestore)) return before.done;
  const { isOver } = watchSignIn(userId);
  const done = (before?.done ?? Promise.resolve()).then(() => setup(userId, options, isOver));
  const entry = { skipRestore, done };
  running.set(userId, entry);
  done.finally(() => {
    if (running.get(userId) === entry) running.delete(userId);
  });
  return done;
}

/** Goes on with new keys. Earlier messages stay locked on this phone. */
export async function skipRestore(userId: string): Promise<SetupOutcome> {
  await secureItems.keep(skipItem(userId), '1');
  return setupKeys(userId, { skipRestore: true });
}

/** Adds the keys of a backup to those of this phone; false when they are not this account's. */
export async function adoptRing(ring: KeyRing, userId: string): Promise<boolean> {
  if (!isRingOf(userId, ring)) return false;
  const whole = await saveRing(ring);
  forgetOpenedBodies();
  await tryToPublish(whole);
  return true;
}

/** Takes over the phone's ring on a computer that is being linked to it. */
export async function importRing(ring: KeyRing): Promise<void> {
  if (!isRingOf(ring?.userId, ring)) throw new Error('bad keys');
  // A device that has keys of its own keeps them when the link ends.
  if (!readRing(ring.userId)) await secureItems.keep(linkedItem(ring.userId), '1');
  await saveRing(ring);
  forgetOpenedBodies();
}

/** Signing out: the account's keys leave the memory and stay in the store. */
export function forgetKeysInMemory(): void {
  endSignIn();
  clearTimeout(retry);
  retry = undefined;
  running.clear();
  forgetPairKeys();
  forgetOpenedBodies();
  forgetPublished().catch((error) => logFailure('Forgetting what was published', error));
}

/** A linked computer, perhaps a shared one, keeps none of the phone's keys. */
export function forgetWebSecrets(userId: string | null): void {
  if (!userId || !secureItems.get(linkedItem(userId))) return;
  dropStoredRing(userId);
  dropPairKeys(userId);
  dropCodeKey(userId);
  secureItems.remove(linkedItem(userId));
}

onSignOut.add('keys', forgetKeysInMemory);
onSignOut.add('webSecrets', forgetWebSecrets);
